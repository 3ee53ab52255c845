#pragma once

namespace engine {

class Asset;
class Object;
class Type;

// What whoever acts (core/Acting.h) may do. The program may do all.
//
//                                     a space              what is lent to it
// changes by name and has             its own              the space's
//                                     what is lent to it   what is lent
//                                     no people            people
//                                     nothing of the program
//         an asset: its own, else     MayAllChange()       IsForAll()
// is handed by events                 all of these, people and assets
// has components of types that are    for spaces           for spaces or only lent

/// Whether it may call and change a thing by names that it chooses. Types::Call() and
/// SceneObject::SendNamed() ask this for every name that isn't written in the program's own code.
bool MayChangeByName(const Object& thing);
/// The same of an asset that is about to change. Tells of it if not.
bool MayChangeNow(const Asset& asset);
/// Whether what is changed now lasts only as long as the visit: a space does it by itself, and the
/// person has neither clicked nor pressed a key for it.
bool ChangesForVisit();
/// Whether a space may be handed a thing.
bool MayBeHanded(const Object& thing);
/// Whether it may have components of a type, fill and call them.
bool MayHaveType(const Type& type);

}  // namespace engine
