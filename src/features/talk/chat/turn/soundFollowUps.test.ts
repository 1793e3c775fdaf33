import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-24T22:40:00+08:00") });
});
beforeEach(async () => {
  talk = await openTalk(server);
  const [{ creativeTools }, { loadToolView }, mix] = await Promise.all([
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
    import("@/features/sound/sound"),
  ]);
  await Promise.all(creativeTools().map(loadToolView));
  sound = mix;
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

const playing = () => {
  const { slots, timerMinutes } = sound.getPlayerState();
  const layers = Object.values(slots).flatMap(({ sceneId }) => sceneId ?? []);
  return sound.isMixOn() ? `${layers.join(" ")}${timerMinutes ? ` for ${timerMinutes}` : ""}` : "";
};
/** Says one thing after the other; answers the last reply. */
async function say(words: string) {
  let replies: Awaited<ReturnType<typeof talk.say>> = [];
  for (const message of words.split(" / ")) replies = await talk.say(message);
  return replies.at(-1);
}

it.each([
  ["放雨声 / 换一个 / 刚才那个再来一遍", "rain_terrace"],
  ["放雨声 / 换成海浪 / 换成溪水 / 上一个", "ocean"],
  ["放雨声 / 换成海浪 / 换成溪水 / 我说的是刚才那个雨", "rain_terrace"],
  ["放雷雨 / 停 / 放回来", "rain_thunder"],
  ["放雨声 / 关了吧 / 今天好累 / 醒了 把那个雨再放上", "rain_terrace"],
  ["放雨声 / 醒了 把那个雨再放上", "rain_terrace"],
  ["放雨声 / 换个别的雨", "rain_window"],
  ["放雨声 / 换一个 / 换一个 / 换一个", "stream"],
  ["放雨声 / 雨和蛐蛐儿一块儿放", "rain_terrace crickets"],
  ["放海浪 / 加点雨 / 把雨关了", "ocean"],
  ["放海浪 / 加点雨 / 不是，海浪留着", "ocean"],
  ["放海浪 / 关了吧，想听人讲故事", ""],
  ["放下雨的声儿 二十分钟", "rain_terrace for 20"],
  ["放雨 放一个钟头 / 不用一个钟头 四十分钟", "rain_terrace for 40"],
  ["放雨 放一个钟头 / 雨别停 放到天亮", "rain_terrace"],
  ["放雨 放半小时 / 再加十分钟", "rain_terrace for 40"],
  ["放雨声 / 放一整晚 / 再加十分钟", "rain_terrace"],
  ["放雨声 / 停，讲个故事", ""],
  ["放雨声 / 明早六点停", "rain_terrace for 440"],
  ["放雨 放半小时 / 谢谢你啊 我睡了", "rain_terrace for 30"],
  ["放雨声 / 我睡了", "rain_terrace for 60"],
  ["放雨声 / 我睡了 雨别关", "rain_terrace"],
  ["放雨声 / 放到天亮 / 我睡了", "rain_terrace"],
  ["今晚不想听声音，直接睡 / 我睡了", ""],
  ["放雨声 / 关掉 / 今天好累 / 到家了，先睡了", ""],
  ["放雨声 / 关掉 / 放海浪 / 半小时后关 / 我睡了", "ocean for 30"],
  ["我睡了", "rain_terrace noise_pink crickets for 60"],
  ["好吧我要睡了，明天见", "rain_terrace noise_pink crickets for 60"],
  ["行，睡了，明天还得上班呢", ""],
  ["放雨声 / 行，睡了，明天还得上班呢", "rain_terrace"],
  ["放雨声 / 带我做个呼吸，两分钟", "rain_terrace"],
  ["放雨声 / 停课了", "rain_terrace"],
  ["放雨声 / 别走", "rain_terrace"],
  ["没网能听雨吗", "rain_terrace"],
])("%s", async (words, expected) => {
  await say(words);
  expect(playing()).toBe(expected);
});

it("plays what is picked from a list", async () => {
  const list = async (words: string) => {
    const card = (await say(words))?.agentResult;
    return card?.kind === "sounds" ? card.items.map(({ id }) => id) : [];
  };
  const rains = await list("你有几种雨");
  expect(rains).toHaveLength(6);
  for (const [words, place] of [
    ["第三个", 2],
    ["不好听 第一个", 0],
    ["就放车窗雨那个", 2],
  ] as const) {
    await say(words);
    expect([words, playing()]).toEqual([words, rains[place]]);
  }
  const others = await list("换一批");
  await say("都行");
  expect(playing()).toBe(others[0]);
});

it("offers nothing that the user has told not to like", async () => {
  await say("记住我不喜欢海浪声");
  for (const words of ["放点声音", "换一批", "换一批"]) {
    const card = (await say(words))?.agentResult;
    expect(card?.kind === "sounds" && card.items.length).toBe(5);
    expect(JSON.stringify(card)).not.toMatch(/海浪|海边/);
  }
});

it.each([
  ["放雨 放半小时 / 雨还放着呢吗", /^「夏雨」还在放，30 分钟后自己停。$/],
  ["放雨 放半小时 / 我睡着了它自己停不停", /^「夏雨」还在放，30 分钟后自己停。$/],
  ["放雨声 / 换回刚才那个", /^今晚只放过这一段，「夏雨」还在放着。$/],
  ["放壁炉 / 雨声可以，雷声能不能去掉呀", /^(?!.*单独拿不掉)/],
  ["放雨声 / 不是这个，要风扇那种", /^风扇声我这儿没有，先放最像的「粉红噪声」。$/],
  ["船的声音有没有", /^船声我这儿没有。给你挑了/],
])("answers truly: %s", async (words, expected) => {
  expect((await say(words))?.text).toMatch(expected);
});

it("tells the next user of this phone nothing of the former one's sounds, and keeps none of his wishes", async () => {
  const { resetLocalAccountData } = await import("@/features/user/account/accountReset");
  const leave = async () => {
    await sound.stopPlayback();
    await through(resetLocalAccountData());
  };
  await say("放雷雨 / 关掉 / 今晚不要声音");
  await leave();
  expect((await say("刚才放的是什么"))?.text).not.toContain("雷雨");
  await say("我睡了");
  expect(playing()).toMatch(/for 60$/);
  await say("放雨声 / 放到天亮");
  await leave();
  await say("放海浪 / 我睡了");
  expect(playing()).toBe("ocean for 60");
});

it.each(["放点声音 / 我想辞职 / 随便吧", "你有几种雨 / 我想辞职 / 第一个", "你有几种雨 / 我想辞职 / 换一批"])(
  "takes bare words that follow other talk for talk: %s",
  async (words) => {
    expect((await say(words))?.agentResult).toBeUndefined();
    expect(playing()).toBe("");
  },
);

it("knows what is named, whatever was said since", async () => {
  await say("你有几种雨 / 我想辞职 / 就放车窗雨那个");
  expect(playing()).toBe("rain_window");
});

/** Said right after a list of sounds, and while one plays. */
it("leaves ordinary talk alone", async () => {
  await say("你有几种雨 / 第一个");
  const before = playing();
  for (const words of `好的 哈哈 刚刚好 前天我妈来了 第三个孩子要出生了 第一次用这个 刚才那个电话是我妈打的 下雨了 雨停了 今晚风好大
    空调太响了 水开了 最后一个了 他们都不喜欢我 不想说话 我停不下来 放不下他 明早六点起床 我想开了 半个小时了 真好听`.split(
    /\s+/,
  )) {
    const reply = await say(words);
    expect([words, reply?.agentResult, reply?.tool, playing()]).toEqual([words, undefined, undefined, before]);
  }
});

/** What plays, and how loud where that isn't as it began. */
const heard = () => {
  const { volume } = sound.getPlayerState();
  return playing() && volume !== 0.7 ? `${playing()} ${volume.toFixed(1)}` : playing();
};

const KEPT = "好，声音继续放着。";

it.each(
  `雨别停 雨声不用停 雨不要停 不要把雨声停了 千万别把声音关了 雨声别关，我去拿奶瓶 雨声不要关，他会醒 别换啊，就这个 别关，他还没睡熟
  雨声先别停 不用关，他还没睡熟 他刚睡着，雨声别停 别把雨关了 雨别关小 不要把声音调小 别换了 声音不要停掉 雨声千万不能停 雨声别给我关了
  先别关声音 你别关雨声`
    .trim()
    .split(/\s+/),
)("leaves the rain as it is: %s", async (words) => {
  await say("放雨声");
  const reply = await say(words.replace("，", " "));
  expect([reply?.text, heard()]).toEqual([KEPT, "rain_terrace"]);
});

it.each([
  ["放雨声 / 我忘了关窗 / 关了", "rain_terrace"],
  ["放雨声 / 灯还没关 / 关掉了", "rain_terrace"],
  ["放雨声 / 他哭得好凶 / 停了", "rain_terrace"],
  ["放雨声 / 他哭得好凶 / 终于不哭了 / 安静了", "rain_terrace"],
  ["放雨声 / 我忘了关窗 / 声音关了", ""],
  ["放雨声 / 我忘了关窗 / 关了吧", ""],
  ["放雨声 / 讲个故事 / 停", "rain_terrace"],
  ["放雨声 / 讲个故事 / 算了不听了", "rain_terrace"],
  ["放雨声 / 带我呼吸 / 停", "rain_terrace"],
  ["放雨声 / 带我呼吸 / 停 宝宝哭了", "rain_terrace"],
  ["放雨声 / 带我呼吸 / 停 / 停", ""],
  ["放雨声 / 别的都不要 就风", "wind"],
  ["放雨声 / 停 宝宝哭了", ""],
  ["放雨声 / 关了我睡了", ""],
  ["放雨声 / 我睡了，声音小点", "rain_terrace for 60 0.5"],
  ["放雨声 / 关了 他醒了", ""],
  ["放雨声 / 不要这个了停掉", ""],
  ["放雨声 / 不要雨声关掉", ""],
  ["放雨声 / 关了 / 还是开着吧", "rain_terrace"],
  ["放雨声 / 关了 / 他又醒了 / 喂完了 接着放", "rain_terrace"],
  ["放雨声 / 声音停一下 我听听他 / 没事 继续", "rain_terrace"],
  ["放雨声 / 关了 / 再放一下", "rain_terrace"],
  ["放雨声 / 关了 / 再放一会", "rain_terrace"],
  ["雨声吧 别把宝宝吵醒", "rain_terrace 0.3"],
  ["放海浪 / 雨声吧 别把宝宝吵醒", "rain_terrace 0.3"],
  ["放海浪 / 不是这个 吸尘器的有吗", "noise_brown"],
  ["放海浪 / 换一个 / 那就刚才那个 / 我自己想听点别的", "rain_umbrella"],
  ["放雨声 / 只留风", "wind"],
  ["放雨声 / 雨别停 换成海浪", "ocean"],
  ["放雨声 / 雨别停 声音小一点", "rain_terrace 0.5"],
  ["外面下雨了 / 雨别停", ""],
  ["别换啊 就这个", ""],
])("%s", async (words, expected) => {
  await say(words);
  expect(heard()).toBe(expected);
});

it.each([
  ["放个白噪音给宝宝", /^好，帮你放上「经典白噪」。$/],
  ["放海浪 / 吹风机那种", /^吹风机/],
  ["放海浪 / 不是这个 吸尘器的有吗", /^吸尘器/],
  ["别跟我说话 放点声音就行", /^给你挑了/],
  ["别说话了 放雨就行", /夏雨/],
])("answers truly: %s", async (words, expected) => {
  expect((await say(words))?.text).toMatch(expected);
});

it("plays one sound, and no storm, for who doesn't care which", async () => {
  for (const words of ["随便来一个", "放点声音 / 雨"]) {
    await say(words);
    expect(heard(), words).toMatch(/^(?!rain_thunder)\S+$/);
  }
});

it("hears how somebody feels who wants the rain left on", async () => {
  const reply = await say("放雨声 / 雨别停 我今天好难过");
  expect([reply?.agentResult, heard()]).toEqual([undefined, "rain_terrace"]);
});

it("takes the same words for talk once the sound has ended, and something else is spoken of", async () => {
  await say("放雨声 / 关了");
  vi.setSystemTime(Date.now() + 20 * 60_000);
  for (const words of ["不用关", "别换了", "别停", "再放一会", "还是开着吧", "随便吧"]) {
    const reply = await say(words);
    expect([words, reply?.agentResult, heard()]).toEqual([words, undefined, ""]);
  }
});

/** Said while the rain plays. */
it("leaves talk of other things that are shut or changed alone", async () => {
  await say("放雨声");
  for (const words of `灯别关 不用换尿布 奶粉先别换 门别关，我马上回来 他哭个不停 别停下喂奶 不用关心我 不要小看他 只有我醒着 外面的雨还没停
    水龙头关了 今天没人理我`
    .trim()
    .split(/\s+/)) {
    const reply = await say(words.replace("，", " "));
    expect([words, reply?.agentResult, heard()]).toEqual([words, undefined, "rain_terrace"]);
  }
});

it("answers what is told beside a word to the sound, and keeps what is to be remembered", async () => {
  await say("放雨声");
  expect((await say("别关，我妈今天走了"))?.agentResult).toBeUndefined();
  expect([playing(), (await say("别停，记住明天要买奶粉"))?.text]).toEqual([
    "rain_terrace",
    expect.stringContaining("明天要买奶粉"),
  ]);
  expect([(await say("别放了，记住明天交水费"))?.text, playing()]).toEqual([expect.stringContaining("明天交水费"), ""]);
});
