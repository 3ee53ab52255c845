// Gives precompiled headers a target to live in.
