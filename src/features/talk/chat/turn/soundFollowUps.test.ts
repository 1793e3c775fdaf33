import { openSoundTalk, phone, playing, say } from "@tests/soundTalk";
import { through } from "@tests/talk";
import { expect, it } from "vitest";

openSoundTalk();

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
    await phone.sound.stopPlayback();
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
