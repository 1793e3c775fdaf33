/*
 * Runs the development page: it builds the rows of controls, fits the phone into the window, and
 * opens the app in the frame once it is built. Timers start before that wait, so the page stays
 * alive meanwhile and follows changes made within the phone.
 */
import { drawArrivals } from "./arrivals";
import { whenBuilt } from "./build";
import { findPhone, frame, make, showRows, the } from "./controls";
import { DEVICES } from "./devices";
import { HANDLING } from "./handling";
import { draw as drawHour } from "./hour";

/** The page around the app in development: the phone, its hour, and what lies beside it. */
const SIZES = ["390 × 844", "360 × 640", "430 × 932"];
const ROOM_AROUND = 48;

const size = make(
  "select",
  { ariaLabel: "Size", onchange: fitPhone },
  ...SIZES.map((name) => make("option", {}, name)),
);

/** Whole in the window, however low that is. */
function fitPhone(): void {
  const [width = 0, height = 0] = size.value.split(" × ").map(Number);
  // The tighter side decides, and nothing is enlarged: 390 × 844 in a window 1000 wide and 700
  // high gets 652 / 844, about 0.77.
  const scale = Math.min(1, (innerHeight - ROOM_AROUND) / height, (innerWidth - ROOM_AROUND) / width);
  for (const [name, value] of Object.entries({ width, height, scale })) {
    the("phone").style.setProperty(`--${name}`, String(value));
  }
}

const drawControls = showRows("controls", HANDLING);
const drawDevices = showRows("devices", DEVICES);
the("controls").append(make("div", { className: "row" }, make("span", {}, "Its size"), size));
fitPhone();
addEventListener("resize", fitPhone);

function draw(): void {
  const isShown = Boolean(frame.contentDocument?.getElementById("root")?.childElementCount);
  if (isShown) the("phone").classList.add("isBuilt");
  // Compared with false, since without a phone the answer is undefined, which isn't away.
  the("phone").classList.toggle("isAway", findPhone()?.appState.isActive() === false);
  drawHour();
  drawControls();
  drawDevices();
}
setInterval(draw, 500);
setInterval(() => void drawArrivals().catch(() => undefined), 1500);

/**
 * Kept before a failure can overwrite it, to be put back when the next build gets going.
 */
const note = the("note").textContent;
await whenBuilt((percent, failure) => {
  the("built").textContent = failure ? "The app can't be built" : "The app is being built";
  the<HTMLProgressElement>("share").value = percent;
  the("note").textContent = failure || note;
});
frame.src = "/app";
