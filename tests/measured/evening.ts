import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, vi } from "vitest";
import { DAY_MS } from "@/core/time";

const EVENING = new Date("2026-12-09T21:30:00+08:00");
const BETWEEN_MS = 40_000;
/** "Good night. The rain goes on" changes nothing: it answers who only says that he is off to bed. */
const GOODNIGHT = /^晚安。.*继续放着/;

/** What came of a message. */
export interface Told {
  answer: string;
  /** Beside words; `asked`: whether something is wanted. */
  effect: "danger" | "sound" | "memory" | "asked" | "tool" | null;
  isCareful: boolean;
  /** What he may say next with one tap. */
  suggests: readonly string[];
}

let server: RunningServer;
let phone: Awaited<ReturnType<typeof openPhone>> | undefined;
let evenings = 0;

/** For a whole file: the clock is the evenings' own, and no AI answers unless `isOnline`. */
export function playEvenings({ isOnline = false } = {}): void {
  for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  beforeAll(async () => {
    server = await startServer();
    if (!isOnline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: EVENING });
  });
  afterAll(async () => {
    vi.useRealTimers();
    await server.close();
  });
}

async function openPhone() {
  const talk = await openTalk(server);
  const [sound, { isCareful }, { creativeTools }, { loadToolView }] = await Promise.all([
    import("@/features/sound/sound"),
    import("@/core/quiet"),
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
  ]);
  // The clock would run on while they load, and each card come too late.
  await Promise.all(creativeTools().map(loadToolView));
  return { talk, sound, isCareful };
}

/** The account's end leaves nothing of it on the phone, and takes a tenth of the time that another phone would. */
async function handOn({ talk, sound }: NonNullable<typeof phone>) {
  sound.stopPlayback();
  await through(talk.deleteAccount());
  await through(talk.ensureApiSession());
  await through(talk.loadChatMessages());
}

/** An evening in the whole app with somebody whom Velmo doesn't know. */
export async function openEvening() {
  evenings += 1;
  vi.setSystemTime(EVENING.getTime() + evenings * DAY_MS);
  if (phone) await handOn(phone);
  phone ??= await openPhone();
  const { talk, sound, isCareful } = phone;

  const hear = () => {
    const { slots, volume, timerMinutes } = sound.getPlayerState();
    return JSON.stringify([sound.isMixOn(), slots, volume, timerMinutes]);
  };
  const countKept = () => talk.listMemoriesForUi().filter(({ source }) => source === "user").length;

  /** Says a message a moment after the last one. */
  async function tell(message: string): Promise<Told> {
    vi.setSystemTime(Date.now() + BETWEEN_MS);
    const [heard, kept] = [hear(), countKept()];
    const said = await talk.say(message);
    const replies = said.filter(({ role }) => role !== "user" && role !== "date");
    const findEffect = (): Told["effect"] => {
      if (talk.currentDanger()) return "danger";
      if (hear() !== heard) return "sound";
      if (countKept() !== kept || said.some(({ role, memoryControl }) => role === "user" && memoryControl))
        return "memory";
      if (replies.some(({ offer }) => offer)) return "asked";
      const isShown = replies.some(({ agentResult, tool, text }) => (agentResult || tool) && !GOODNIGHT.test(text));
      return isShown ? "tool" : null;
    };
    const answer = replies.map(({ text }) => text.replaceAll(/\s*\n\s*/g, " ")).join(" / ");
    const suggests = replies.at(-1)?.suggests ?? [];
    return { answer, effect: findEffect(), isCareful: isCareful(), suggests };
  }

  return { ...talk, tell, playRain: (minutes: number) => through(sound.playScene("rain_terrace", minutes)) };
}
