import type { Phone } from "../../simulator/phone";
import { frame, type Row } from "./controls";

const restart = () => frame.contentWindow?.location.reload();

/** The phone as it comes from the shop, with nothing around it. */
async function erase(): Promise<void> {
  const databases = await indexedDB.databases();
  // Storage that the app has open can't be removed.
  frame.src = "about:blank";
  await new Promise((resolve) => setTimeout(resolve, 300));
  sessionStorage.clear();
  localStorage.clear();
  for (const { name } of databases) if (name) indexedDB.deleteDatabase(name);
  const files = await navigator.storage.getDirectory();
  for await (const name of files.keys()) await files.removeEntry(name, { recursive: true });
  frame.src = "/app";
}

/** The phone whose keyboard is up: a restarted one begins without. */
let typing: Phone | undefined;

export const HANDLING: readonly Row[] = [
  {
    name: "The app",
    controls: [
      {
        name: "in front",
        isOn: ({ appState }) => appState.isActive(),
        set: ({ appState }, isInFront) => appState.set(isInFront ? "active" : "background"),
      },
      { name: "restart", run: restart },
      { name: "erase the phone", run: () => void erase() },
    ],
  },
  {
    name: "In the hand",
    controls: [
      { name: "back", run: (phone) => phone.back() },
      { name: "shake", run: ({ accelerometer }) => accelerometer.shake() },
      {
        name: "keyboard",
        isOn: (phone) => phone === typing,
        set(phone, isUp) {
          typing = isUp ? phone : undefined;
          if (isUp) phone.keyboard.show();
          else phone.keyboard.hide();
        },
      },
    ],
  },
];
