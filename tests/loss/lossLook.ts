import { CONSENTS } from "./lossDeeds";
import { lookAtDiscover } from "./lossDiscover";
import { lookAtDreams } from "./lossDreams";
import { lookAtGarden } from "./lossGarden";
import type { LivingApp } from "./lossPhone";
import { lookAtPlay } from "./lossPlay";
import { lookAtSleeper, measuredNights } from "./lossSleeper";
import type { Owner, Seen } from "./lossUser";

/** A thing that is there twice shows both. */
function toSeen(things: [name: string, value: unknown][]): Seen {
  const seen: Record<string, string> = {};
  for (const [name, value] of things) {
    if (value !== undefined) seen[name] = name in seen ? `${seen[name]} and ${value}` : String(value);
  }
  return seen;
}

/** All that the user has made, as this phone shows it. */
export async function look(app: LivingApp, owner: Owner): Promise<Seen> {
  const [profile, persona, consent, voice, devices, nights, messages, dreams, memories, asleep, shared, ...others] =
    await Promise.all([
      app.loadUserProfile(),
      app.loadSleepPersona(),
      app.loadPrivacyConsent(),
      app.loadVoicePrefs(),
      app.getUserDevices(),
      app.loadSleepNights(),
      app.loadChatMessages(),
      app.dreamDiary.load(),
      app.loadMemoryStore().catch(() => []),
      lookAtSleeper(app, owner),
      app.loadPublishedNights(),
      lookAtGarden(app, owner),
      lookAtDreams(app),
      lookAtPlay(app, owner),
      lookAtDiscover(app, owner),
    ]);
  const seen = toSeen([
    ["bio", profile.bio],
    ["height", profile.height],
    ["persona", persona?.nickname],
    ...CONSENTS.map((name): [string, boolean] => [name, consent[name]]),
    ["voice", voice.voiceStyleId],
    ["autoplay", voice.autoPlayTts],
    ...devices.map(({ deviceId }): [string, string] => [`device ${deviceId}`, "there"]),
    ...nights.flatMap(({ nightDate, morningTags, durationMinutes }): [string, unknown][] => [
      [`check-in ${nightDate}`, morningTags?.[0]],
      [`night ${nightDate}`, durationMinutes || undefined],
    ]),
    ...messages.map(({ text }): [string, string] => [`chat ${text}`, "there"]),
    ...dreams.map(({ id, text }): [string, string] => [`dream ${id}`, text]),
    // What Velmo remembers by herself, she can learn again.
    ...memories
      .filter(({ source }) => source === "user")
      .flatMap(({ id, text, aiEligible }): [string, unknown][] => [
        [`memory ${id}`, text],
        [`switch ${id}`, aiEligible],
      ]),
    ...shared.map(({ nightDate }): [string, string] => [`${owner}'s shared ${nightDate}`, "there"]),
    ...asleep,
    ...others.flat(),
  ]);
  // A night that the phone measured is shown also before the sleep data has it.
  return { ...toSeen(await measuredNights(app)), ...seen };
}

/** What the app and the server have made of it, as far as it is the same on every phone. */
export const lookAtDerived = (app: LivingApp, hasEnergy: boolean): Seen =>
  toSeen([
    ["seeds", JSON.stringify(app.inventoryEntries(app.seedInventory.get()))],
    ["read dreams", app.dreamInterprets.get().totalInterprets],
    ["dreamt letters", app.standinProfile.get().totalDispatches],
    ["energy", hasEnergy ? JSON.stringify(app.getEnergyAccount()) : undefined],
    ...app
      .queryUserFacts()
      .filter(({ domain }) => domain !== "constraint")
      .map(({ stableKey, displayText }): [string, string] => [`fact ${stableKey}`, displayText]),
  ]);
