/*
 * Plays classes and asks for lines in a test app whose time is moved on by `pass`, and checks what
 * is heard, what reaches the server and which player `openClass` hands out. Each test opens its
 * own app through `openSchool`, then attends the class or calls a line writer directly. Timers and
 * globals are put back after each test.
 */
import { hang, json, startSpeaking } from "@tests/speech";
import { afterEach, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function openSchool() {
  const app = await startSpeaking();
  const [{ openClass, attendClass }, { buildTemplateEpisode }, { createLineWriter }] = await Promise.all([
    import("./openClass"),
    import("@/features/play/nightSchool/lessons/episode"),
    import("./lineWriter"),
  ]);
  const episode = buildTemplateEpisode(3, "onset");
  const scene = { episode, classmateAlias: "夜航员", classmateAvatar: "🛸" };
  return { ...app, attendClass, createLineWriter, episode, open: () => openClass(scene, "tonight") };
}

it("stands still during a phone call, and goes on aloud where it stopped", async () => {
  const app = await openSchool();
  app.phone.audio.lengthOf = () => 20;
  const open = app.open();
  app.attendClass(open);
  await app.pass(4);
  const cue = open.player.cue.get();
  expect(app.phone.audio.sounding()).toHaveLength(1);
  app.phone.appState.set("background");
  app.pauseForegroundSpeech();
  // Ten minutes would carry a running class far past this cue; with its clock held, the cue stays
  // as it was.
  await app.pass(600);
  expect([open.player.cue.get(), app.isSilent()]).toEqual([cue, true]);
  app.phone.appState.set("active");
  await app.pass(1);
  // One second after the return, a speech begun anew would stand near 1; more than 2 shows that it
  // went on from its old place.
  expect(app.phone.audio.sounding()[0]?.currentTime).toBeGreaterThan(2);
  await app.pass(120);
  expect(open.player.run.get().activeGate).toBe("continue");
});

it("is silent for whoever has Velmo's replies not read aloud", async () => {
  const app = await openSchool();
  await app.saveVoicePrefs({ autoPlayTts: false });
  const { player } = app.open();
  app.attendClass({ ...app.open(), player });
  // Looked at every second, because a single look at the end would miss speech that came and went.
  for (let second = 0; second < 60; second++) {
    await app.pass(1);
    expect(app.isSilent()).toBe(true);
  }
  expect([player.run.get().activeGate, app.sent("/ai/tts/speech")]).toEqual(["continue", []]);
});

it("waits at its homework for the user's return, but not until the next evening", async () => {
  const app = await openSchool();
  await app.saveVoicePrefs({ autoPlayTts: false });
  const open = app.open();
  const leave = app.attendClass(open);
  const { player } = open;
  while (player.run.get().activeGate !== "homework") {
    await app.pass(1);
    player.onContinue();
    player.onSelectDataBeat("先随便试试");
    player.onLightClassmate();
  }
  leave();
  await app.pass(4 * 3600);
  expect(app.open().player).toBe(player);
  // Coming back and leaving at once keeps the class again, under the evening of this moment.
  app.attendClass(app.open())();
  await app.pass(20 * 3600);
  expect(app.open().player).not.toBe(player);
});

it("asks a silent server for no second line", async () => {
  const app = await openSchool();
  const request = { slot: "ns:stinger:0", episode: app.episode };
  app.server["/ai/chat"] = () => json({ text: "「明晚\n见。」" });
  const written = app.createLineWriter()(request);
  await app.pass(1);
  expect(await written).toBe("明晚 见。");
  expect(app.sent("/ai/chat")[0]?.body.message).toMatch(
    /^生成Velmo夜校说课台词（段落 stinger 第 1 句）。\n集数：第 3 集\n标题：/,
  );

  app.server["/ai/chat"] = hang;
  const write = app.createLineWriter();
  const lines = [write(request)];
  // Twelve seconds are the whole timeout of the first attempt, so neither its second attempt nor
  // the next request is sent.
  await app.pass(12);
  lines.push(write(request));
  await app.pass(0);
  expect(await Promise.all(lines)).toEqual(["", ""]);
  // One request is from the writer that was answered, the other from the one left hanging.
  expect(app.sent("/ai/chat")).toHaveLength(2);
});
