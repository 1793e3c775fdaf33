import type { Phone } from "../../simulator/phone";
import { findPhone, frame, make, the } from "./controls";

const MINUTE_MS = 60_000;
const HOURS = [
  { name: "Evening", clock: "21:30" },
  { name: "Awake", clock: "02:40" },
  { name: "Morning", clock: "07:30" },
];

const NIGHT = {
  part: "night",
  text: "Tell her that you can't sleep (睡不着), or let the phone keep watch: 睡眠监测, on the first tab.",
};
/** What shows Velmo best, by the hour at which that part of the day begins. */
const WORTH_A_TRY = [
  { from: 0, ...NIGHT },
  {
    from: 5,
    part: "morning",
    text: "If she dreamt for you, the tab Velmo has her letter. 晨间打卡 asks how you slept.",
  },
  { from: 12, part: "day", text: "By day she rests. From five on she is up." },
  {
    from: 17,
    part: "evening",
    text: "In the tab Velmo, let her dream in your place: 派我去梦里. In the morning she brings a letter.",
  },
  { from: 23, ...NIGHT },
];

const field = the<HTMLInputElement>("at");

/** How far the phone's clock and the server's run before this machine's. */
let aheadMs = 0;

const phoneTime = () => new Date(Date.now() + aheadMs);

async function readClock(options?: RequestInit): Promise<void> {
  const answer = await fetch("/_control/clock", options);
  const { now } = (await answer.json()) as { now: string };
  aheadMs = Date.parse(now) - Date.now();
  const local = phoneTime().getTime() - phoneTime().getTimezoneOffset() * MINUTE_MS;
  field.value = new Date(local).toISOString().slice(0, 16);
  draw();
}

/** The phone whose app is about to start anew: a second tap would skip a day. */
let left: Phone | undefined;
const isSteady = () => findPhone() !== left && findPhone() !== undefined;

/** Both clocks go there, or go by this machine again, and the app starts anew. */
async function moveTo(at?: Date): Promise<void> {
  if (!isSteady()) return;
  left = findPhone();
  const headers = { "Content-Type": "application/json" };
  await readClock({ method: "POST", headers, body: JSON.stringify({ at }) });
  frame.contentWindow?.location.reload();
}

/** The next moment at this time of day. Time only goes on: after the morning comes the next evening. */
function nextTime(clock: string): Date {
  const [hour = 0, minute = 0] = clock.split(":").map(Number);
  const next = phoneTime();
  next.setHours(hour, minute, 0, 0);
  if (next <= phoneTime()) next.setDate(next.getDate() + 1);
  return next;
}

const hours = HOURS.map(({ name, clock }) => {
  const day = make("small");
  const go = () => void moveTo(nextTime(clock));
  the("hours").append(make("button", { type: "button", onclick: go }, name, make("b", {}, clock), day));
  return { clock, day };
});

export function draw(): void {
  const now = phoneTime();
  the("time").textContent = now.toLocaleTimeString("en-GB", { hour: "2-digit", minute: "2-digit" });
  const isMoved = Math.abs(aheadMs) > 1000;
  const date = now.toLocaleDateString("en-GB", { weekday: "long", day: "numeric", month: "long" });
  the("date").textContent = isMoved ? date : `${date}, now`;
  const hint = WORTH_A_TRY.findLast(({ from }) => from <= now.getHours());
  document.body.dataset.hour = hint?.part;
  the("try").textContent = hint?.text ?? "";
  for (const { clock, day } of hours) {
    day.textContent = nextTime(clock).getDate() === now.getDate() ? "today" : "tomorrow";
  }
  the<HTMLFieldSetElement>("moves").disabled = !isSteady();
  the<HTMLButtonElement>("now").disabled = !isMoved;
}

the("now").onclick = () => void moveTo();
the("other").onsubmit = (event) => {
  event.preventDefault();
  void moveTo(new Date(field.value));
};

void readClock();
