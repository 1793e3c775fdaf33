import { type RunningServer, startServer } from "@server/app";
import { afterAll, beforeAll, beforeEach, vi } from "vitest";
import { openTalk } from "./talk";

/** A new phone for each test, on Christmas Eve, with all that the conversation can show. */
export const phone = {} as {
  server: RunningServer;
  talk: Awaited<ReturnType<typeof openTalk>>;
  sound: typeof import("@/features/sound/sound");
};

/** For a whole file. Each holds the half of what one process has room for. */
export function openSoundTalk(): void {
  for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  beforeAll(async () => {
    phone.server = await startServer();
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-24T22:40:00+08:00") });
  });
  beforeEach(async () => {
    phone.talk = await openTalk(phone.server);
    const [{ creativeTools }, { loadToolView }, sound] = await Promise.all([
      import("@/features/talk/creativeTools/creativeTools"),
      import("@/features/talk/creativeTools/toolViews"),
      import("@/features/sound/sound"),
    ]);
    await Promise.all(creativeTools().map(loadToolView));
    phone.sound = sound;
  });
  afterAll(async () => {
    vi.useRealTimers();
    await phone.server.close();
  });
}

export const playing = () => {
  const { slots, timerMinutes } = phone.sound.getPlayerState();
  const layers = Object.values(slots).flatMap(({ sceneId }) => sceneId ?? []);
  return phone.sound.isMixOn() ? `${layers.join(" ")}${timerMinutes ? ` for ${timerMinutes}` : ""}` : "";
};
/** Says one thing after the other; answers the last reply. */
export async function say(words: string) {
  let replies: Awaited<ReturnType<typeof phone.talk.say>> = [];
  for (const message of words.split(" / ")) replies = await phone.talk.say(message);
  return replies.at(-1);
}
