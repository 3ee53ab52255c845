/*
 * Moves hearing between the player's and the drone's audio listener. Both switches turn the wanted
 * listener on first and the other one off after it, then have the outcome checked and logged. If
 * both turn out to be off, the player's is forced on.
 */
#include "world/solmare/AudioManager.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::world::solmare {

using namespace engine;

namespace {

// A missing listener is logged and passed over, so the caller goes on to the other one.
void Switch(const Ref<AudioListener>& listener, std::string_view whose, bool on) {
  if (!listener) return LogError(Format("❌ {0}-AudioListener ist NULL!", whose));
  listener->SetEnabled(on);
  LogInfo(Format(on ? "✅ {0}-AudioListener AKTIVIERT" : "❌ {0}-AudioListener DEAKTIVIERT", whose));
}

}  // namespace

void AudioManager::WhenCreated() {
  // A later copy leaves before it touches Instance, which therefore keeps pointing to the first.
  if (Instance) return Destroy(&Owner());
  Instance = this;
}

void AudioManager::SwitchToDroneAudio() {
  LogInfo("🔄 Wechsel zu Drohnen-Audio...");
  Switch(droneAudioListener, "Drohnen", true);
  Switch(playerAudioListener, "Spieler", false);
  MakeSureSomebodyHears();
}

void AudioManager::SwitchToPlayerAudio() {
  LogInfo("🔄 Wechsel zu Spieler-Audio...");
  Switch(playerAudioListener, "Spieler", true);
  Switch(droneAudioListener, "Drohnen", false);
  MakeSureSomebodyHears();
}

void AudioManager::MakeSureSomebodyHears() {
  if (!playerAudioListener || !droneAudioListener) {
    return LogError("❌ Mindestens ein AudioListener ist NULL! Überprüfe Kamera-Referenzen!");
  }
  AudioListener& player = *playerAudioListener;
  const AudioListener& drone = *droneAudioListener;
  LogInfo(
      Format("🔍 Vor Überprüfung: Player: {0}, Drone: {1}", player.IsEnabled(), drone.IsEnabled()));
  // This needs both references, which the check above has made sure of.
  if (!player.IsEnabled() && !drone.IsEnabled()) {
    LogWarning("⚠️ Kein aktiver AudioListener! Erzwinge Spieler-AudioListener.");
    player.SetEnabled(true);
  }
  LogInfo(
      Format("✅ Nach Überprüfung: Player: {0}, Drone: {1}", player.IsEnabled(), drone.IsEnabled()));
}

}  // namespace zevrin::world::solmare
