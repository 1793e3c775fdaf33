import { findPhone, make, the } from "./controls";

interface Sms {
  phone: string;
  code: string;
  sentAt: number;
}

const MOST = 3;
/** How long a code is good for. */
const CODE_LIFE_MS = 5 * 60_000;
const list = the("arrivals");
const timeOf = (at: number) =>
  new Date(at).toLocaleString("en-GB", { weekday: "short", hour: "2-digit", minute: "2-digit" });
let drawn = "";

function open(id: string): void {
  const phone = findPhone();
  phone?.appState.set("active");
  phone?.notifications.tap(id);
}

/** Codes that the server "sends", and notices of the app: those that have come, and the next one, which can come at once. */
export async function drawArrivals(): Promise<void> {
  const answer = await fetch("/_control/sms");
  const sent = (await answer.json()) as Sms[];
  const codes = sent.filter(({ sentAt }) => Date.now() - sentAt < CODE_LIFE_MS);
  const notifications = findPhone()?.notifications;
  const planned = [...(notifications?.pending() ?? [])].sort((a, b) => a.due - b.due).slice(0, 1);
  const notices = [
    ...(notifications?.shown() ?? []).slice(0, MOST).map((notice) => ({ ...notice, when: timeOf(notice.arrivedAt) })),
    ...planned.map((notice) => ({ ...notice, when: `${timeOf(notice.due)}, or now by a tap` })),
  ];
  // Drawn only when it has changed: a button keeps the focus.
  const content = JSON.stringify([codes, notices]);
  if (content === drawn) return;
  drawn = content;
  list.replaceChildren(
    ...codes.map(({ phone, code }) => make("li", {}, `Code for ${phone}: `, make("strong", {}, code))),
    ...notices.map(({ id, title, when }) =>
      make("li", {}, make("button", { type: "button", onclick: () => open(id) }, title, make("small", {}, when))),
    ),
  );
  if (!list.children.length) list.append(make("li", {}, "Codes for a login by phone number, and the app's notices."));
}
