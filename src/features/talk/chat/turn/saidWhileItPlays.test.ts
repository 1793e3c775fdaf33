import { openSoundTalk, phone, playing, say } from "@tests/soundTalk";
import { expect, it, vi } from "vitest";

openSoundTalk();

/** What plays, and how loud where that isn't as it began. */
const heard = () => {
  const { volume } = phone.sound.getPlayerState();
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
