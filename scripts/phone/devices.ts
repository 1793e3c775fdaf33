/*
 * Describes the devices around the simulated phone as rows of buttons, which showRows draws on the
 * development page. Switches read their state from the phone each time they are asked and keep
 * none here, so a change that a device makes by itself shows at the next drawing. Two helpers
 * build the controls that several devices share; the others are written out where a device behaves
 * in its own way.
 */
import type { Phone } from "../../simulator/phone";
import { frame, type Row } from "./controls";

/**
 * The little that the helpers need of a device; whatever has these two members fits, without
 * declaring it.
 */
interface Device {
  isInReach: boolean;
  sleep(): void;
}

/** The switch that all devices have: whether they are near. */
const near = (find: (phone: Phone) => readonly Device[], dropLinks: (phone: Phone) => void) => ({
  name: "near",
  // With several devices this is on only if all are in reach. If just the bracelet is away, it
  // shows off, and a press brings both near.
  isOn: (phone: Phone) => find(phone).every(({ isInReach }) => isInReach),
  set(phone: Phone, isInReach: boolean) {
    for (const device of find(phone)) device.isInReach = isInReach;
    // Dropped only on leaving, and after the flag is cleared: when the link breaks, the device is
    // already out of reach.
    if (!isInReach) dropLinks(phone);
  },
});
const lastNight = (find: (phone: Phone) => readonly Device[]) => ({
  name: "+ last night",
  hint: "It has recorded last night, and tells the app when they next talk",
  // An action has no state to show: it is told from a switch by having run. Each press lets every
  // device of the row sleep once more.
  run(phone: Phone) {
    for (const device of find(phone)) device.sleep();
  },
});

/**
 * Shown as the title of both beds' buttons.
 */
const WIFI = 'It asks for the home\'s Wi-Fi: "Home", with the password "good-night"';

/**
 * Necklace and bracelet are handled as a pair by all the switches of their row but the last.
 */
const jewels = ({ necklace, bracelet }: Phone) => [necklace, bracelet];

export const DEVICES: readonly Row[] = [
  {
    name: "Smart ring",
    controls: [
      near(
        ({ ring }) => [ring],
        ({ ring }) => ring.dropLink(),
      ),
      {
        name: "worn",
        isOn: ({ ring }) => ring.isWorn,
        set: ({ ring }, isWorn) => void Object.assign(ring, { isWorn }),
      },
      lastNight(({ ring }) => [ring]),
    ],
  },
  {
    name: "Band",
    controls: [
      near(
        ({ band }) => [band],
        ({ band }) => band.dropLink(),
      ),
      {
        name: "worn",
        isOn: ({ band }) => band.isWorn,
        set: ({ band }, isWorn) => void Object.assign(band, { isWorn }),
      },
      lastNight(({ band }) => [band]),
    ],
  },
  {
    name: "Necklace, bracelet",
    controls: [
      near(jewels, ({ bluetooth, coolwearSdk }) => {
        // The app may reach them by itself or through the SDK, so both ways are cut.
        bluetooth.dropLinks();
        coolwearSdk.dropLink();
      }),
      {
        name: "worn",
        // The necklace answers for both, as the setter below always writes the two together. Taken
        // off, both get isWorn false and isCharging true.
        isOn: ({ necklace }) => necklace.isWorn,
        set(phone, isWorn) {
          for (const device of jewels(phone)) Object.assign(device, { isWorn, isCharging: !isWorn });
        },
      },
      lastNight(jewels),
      {
        name: "SDK",
        hint: "Their maker's SDK is in the build; without it the app talks to the necklace by itself",
        isOn: ({ coolwearSdk }) => coolwearSdk.isInstalled,
        set({ coolwearSdk }, isInstalled) {
          // Set before the reload, which starts the app in the frame anew with the choice made.
          coolwearSdk.isInstalled = isInstalled;
          frame.contentWindow?.location.reload();
        },
      },
    ],
  },
  {
    name: "Snore pillow",
    controls: [
      near(
        ({ pillow }) => [pillow],
        ({ pillow }) => pillow.dropLink(),
      ),
      {
        name: "lain on",
        isOn: ({ pillow }) => pillow.isLainOn,
        set: ({ pillow }, isLainOn) => void Object.assign(pillow, { isLainOn }),
      },
      lastNight(({ pillow }) => [pillow]),
    ],
  },
  {
    name: "Bio-radar",
    controls: [
      {
        name: "near",
        isOn: ({ radar }) => radar.isInReach,
        // Coming near is just a flag, but leaving goes through the radar's own method, so the
        // shared switch doesn't fit.
        set({ radar }, isInReach) {
          if (isInReach) radar.isInReach = true;
          else radar.goAway();
        },
      },
      {
        name: "somebody before it",
        isOn: ({ radar }) => radar.room === "somebody",
        // The room holds a word, not a boolean: true becomes "somebody", false "nobody".
        set: ({ radar }, isThere) => void Object.assign(radar, { room: isThere ? "somebody" : "nobody" }),
      },
    ],
  },
  {
    name: "Beds",
    controls: [
      {
        name: "support mattress near",
        hint: WIFI,
        isOn: ({ qelBed }) => qelBed.isInReach,
        set: ({ qelBed }, isInReach) => void Object.assign(qelBed, { isInReach }),
      },
      {
        name: "thin mattress near",
        hint: WIFI,
        isOn: ({ thinMattress }) => thinMattress.isInReach,
        set: ({ thinMattress }, isInReach) => void Object.assign(thinMattress, { isInReach }),
      },
    ],
  },
];
