import { expect, it } from "vitest";
import { readSoundRows } from "../../../../../scripts/weigh/soundRows";
import { ASKS, askAboutSound, hearSound, SURE, wishesFor } from "./hearSound";
import type { SoundWish } from "./soundWish";
import type { Playing } from "./whatPlays";

const SILENCE: Playing = { state: "silent", sceneIds: [] };
const playing = (...sceneIds: string[]): Playing => ({ state: "on", sceneIds });
const STORM = playing("rain_thunder");

function tell(wish: SoundWish): string {
  if (wish.do === "timer") return `timer ${wish.minutes}`;
  if (wish.do === "loudness") return `loudness ${wish.level}`;
  return "sound" in wish && wish.sound ? `${wish.do} ${wish.sound.heard}` : wish.do;
}

/** Half of what somebody says read as the whole does the opposite: it stops what he wants to go on. */
it.each<[words: string, wishes: string[], playing?: Playing]>([
  ["接着放 别停", ["goOn"]],
  ["我要是睡着了帮我停一下", ["untilAsleep"]],
  ["等我没声了你再停", ["untilAsleep"]],
  ["我睡后十分钟关掉", ["untilAsleep"]],
  ["放一小时十分钟", ["timer 70"]],
  ["不想要打雷的成分", ["remove thunder"], STORM],
  ["把除了雨以外的都关掉", ["only rain"], playing("rain_terrace", "wind")],
  ["我说放海 不是放雨", ["play sea"]],
  ["把呼呼的风拿走", ["remove wind"], playing("rain_terrace", "wind")],
  ["换成雨声和风声", ["play rain", "add wind"], playing("stream")],
  ["只留雨和风", ["only rain", "add wind"], playing("rain_terrace", "wind", "crickets")],
  ["换到打雷下雨那个", ["play thunder"], playing("stream")],
  ["能同时来点虫鸣吗", ["add insects"]],
  ["太慢太悲 有没有轻快点", ["another"]],
  ["动静太大，猫都吓跑了", ["softer"]],
  ["声音太小 要贴着耳朵才听得到", ["louder"]],
  ["不要这个鸟叫，换水声", ["play stream"], playing("countryside")],
  ["海浪里那个海鸥吵死我了 把它请走", ["remove gulls"], playing("ocean_birds")],
  ["加点雷声 光下雨没意思", ["add thunder"]],
  ["麻烦你把雨声换成海浪", ["play sea"]],
  ["是否可以把雷声去掉", ["remove thunder"], STORM],
  ["听着像漏水我换海浪吧", ["play sea"]],
  ["改成欢快一点的", ["another"]],
  ["音量提高两格，空调的声音盖过去了", ["louder"]],
  ["睡着之后别再响", ["untilAsleep"]],
  ["小声点，等我睡着了就关", ["softer", "untilAsleep"]],
  ["放半个钟头就别放了就半个钟头", ["timer 30"]],
  ["等我睡着就结束", ["untilAsleep"]],
  ["定时换成两个小时", ["timer 120"]],
  ["来海浪，不要这个", ["play sea"]],
  ["雨声很好但是里面的雷声能不能去掉", ["remove thunder"], STORM],
  ["把雷声抹掉", ["remove thunder"], STORM],
  ["能不能关了", ["stop"]],
  ["能不能不关", ["keep"]],
  ["不关了 放着", ["keep"]],
  ["一宿别停", ["timer 0"]],
  ["哄了俩钟头才睡着，你小点声", ["softer"]],
  ["外面太吵了 你盖一下", ["louder"]],
  ["声音大一点他就哭", ["keep"]],
  ["别把声音调小", ["keep"]],
  ["别给我换别的", ["keep"]],
  ["雨声千万不能停", ["keep"], playing("ocean")],
  ["把雨换成海 哎不换了不换了 雨挺好的", ["keep"]],
  ["停…算了…别停了…", ["keep"]],
  ["关了我就害怕", ["keep"]],
  ["声音大了他就醒，小点声", ["softer"]],
  ["我睡着了就停", ["untilAsleep"]],
  ["音量三十", ["loudness 0.3"]],
  ["什么声音，吓我一跳", ["tell"], SILENCE],
  ["有没有助眠的声音", ["list"], SILENCE],
  ["楼上那家声音最大，你小点声", ["softer"]],
  ["最小声", ["loudness 0.1"]],
  ["换首自然点的", ["another"]],
  ["声音有点大", ["softer"]],
  ["再加点音量", ["louder"]],
  ["放一会儿自己会停吧？别把我手机放没电了", ["tell"]],
  ["太大声喇", ["softer"]],
  ["好嘈", ["softer"]],
  ["咁细声嘅", ["louder"]],
  ["有点小", ["louder"]],
  ["今晚不想听雨声", ["remove rain"]],
  ["今晚不想听白噪音", ["stop"]],
  ["今晚不想听雨声", ["silence"], SILENCE],
  ["要不放雨声吧", ["play rain"], SILENCE],
  ["這個不錯，就放到天亮吧", ["timer 0"], playing("campfire")],
])("%s", (words, wishes, heard = playing("rain_terrace")) => {
  expect(wishesFor(words, heard).map(tell)).toEqual(wishes);
});

const SCENES: Partial<Record<string, string[]>> = {
  silence: [],
  rain: ["rain_terrace"],
  "rain+thunder": ["rain_thunder"],
  sea: ["ocean"],
  stream: ["stream"],
  fire: ["campfire"],
  wind: ["wind"],
  noise: ["noise_white"],
};

/** Nothing is learnt from these sets, nor tuned by them, and nobody reads which of their sentences fail. */
it("hears what voices want that it has never met, and leaves their talk alone", () => {
  const counts = { wishes: 0, heard: 0, talk: 0, taken: 0 };
  for (const { plays, sentence, wants, wanted, set } of readSoundRows()) {
    const sceneIds = SCENES[plays];
    if (!["5", "7"].includes(set) || !sceneIds) continue;
    const heard = hearSound(sentence, sceneIds.length ? playing(...sceneIds) : SILENCE);
    const isDone = heard !== null && heard.sureness >= SURE;
    if (wants === "talk") {
      counts.talk += 1;
      counts.taken += Number(isDone);
    } else if (wanted.length) {
      counts.wishes += 1;
      counts.heard += Number(isDone || (heard?.sureness ?? 0) >= ASKS);
    }
  }
  const [heard, taken] = [(100 * counts.heard) / counts.wishes, (100 * counts.taken) / counts.talk];
  console.log(
    `wishes heard: ${heard.toFixed(1)} % of ${counts.wishes}, talk taken: ${taken.toFixed(1)} % of ${counts.talk}`,
  );
  expect(heard).toBeGreaterThan(75);
  expect(taken).toBeLessThan(6);
});

it.each(["我让他小点声，他还来劲了", "医生说可以停了，不用再吃", "「关掉声音」是什么意思"])(
  "leaves the rain alone for %s",
  (words) => {
    expect(hearSound(words, playing("rain_terrace"))).toBeNull();
  },
);

it.each(["一整晚放白噪音有没有害处", "雨声和风声哪个好", "没事，是猫", "随便吧"])("begins no sound for %s", (words) => {
  const heard = hearSound(words, SILENCE);
  expect(heard && heard.sureness >= SURE).toBeFalsy();
  expect(heard && askAboutSound(heard)).toBeNull();
});

it("asks in words that it surely understands", () => {
  for (const [words, sceneIds] of [
    ["小点声，半小时后关", ["rain_terrace"]],
    ["不要雷", ["rain_thunder"]],
    ["换成海浪", ["stream"]],
    ["放一整晚", ["stream"]],
  ] as const) {
    const wishes = wishesFor(words, playing(...sceneIds));
    const { question = "", request = "" } = askAboutSound({ wishes }) ?? {};
    expect(question).toBe(`要我${request}？`);
    expect([words, hearSound(request, playing(...sceneIds))?.wishes.map(tell)]).toEqual([words, wishes.map(tell)]);
  }
});

it.each(["定一个小时", "那定半小时，晚安"])("is sure of a time that is set: %s", (message) => {
  expect(hearSound(message, playing("rain_terrace"))?.sureness).toBeGreaterThan(SURE);
});

it.each(["啥噪声 我不要"])("begins nothing in silence for who ends on no: %s", (message) => {
  expect(hearSound(message, SILENCE)).toBeNull();
});

it("begins what is wanted where only another sound is not", () => {
  expect(hearSound("放点雨声，雷声不要", SILENCE)?.wishes[0]?.do).toBe("play");
});
