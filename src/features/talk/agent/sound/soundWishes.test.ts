import { expect, it } from "vitest";
import { readSoundWishes, type SoundWish } from "./soundWishes";

function tell(wish: SoundWish): string {
  if (wish.do === "timer") return `timer ${wish.minutes}`;
  if (!("sound" in wish && wish.sound)) return wish.do;
  return `${wish.do} ${wish.sound.heard}${wish.do === "remove" && wish.kept ? `, not ${wish.kept.heard}` : ""}`;
}

/** Half of what somebody says read as the whole does the opposite: it stops what he wants to go on. */
it.each([
  ["接着放 别停", ["goOn"]],
  ["我要是睡着了帮我停一下", ["untilAsleep"]],
  ["等我没声了你再停", ["untilAsleep"]],
  ["我睡后十分钟关掉", ["untilAsleep"]],
  ["放一小时十分钟", ["timer 70"]],
  ["不想要打雷的成分", ["remove thunder"]],
  ["把除了雨以外的都关掉", ["only rain"]],
  ["我说放海 不是放雨", ["remove rain, not sea"]],
  ["把呼呼的风拿走", ["remove wind"]],
  ["换成雨声和风声", ["play rain", "add wind"]],
  ["只留雨和风", ["only rain", "add wind"]],
  ["换到打雷下雨那个", ["play thunder"]],
  ["能同时来点虫鸣吗", ["add insects"]],
  ["换个没有打雷的雨声", ["play rain"]],
  ["太慢太悲 有没有轻快点", ["another"]],
  ["动静太大，猫都吓跑了", ["softer"]],
  ["声音太小 要贴着耳朵才听得到", ["louder"]],
  ["不要这个鸟叫，换水声", ["remove birds, not stream"]],
  ["海浪里那个海鸥吵死我了 把它请走", ["remove gulls"]],
  ["加点雷声 光下雨没意思", ["add thunder"]],
  ["麻烦你把雨声换成海浪", ["play sea"]],
  ["是否可以把雷声去掉", ["remove thunder"]],
  ["听着像漏水我换海浪吧", ["play sea"]],
  ["改成欢快一点的", ["another"]],
  ["rain 不要了 只留 wind", ["remove rain, not wind"]],
  ["音量提高两格，空调的声音盖过去了", ["louder"]],
  ["音量调到百分之二十", ["softer"]],
  ["隔壁太吵了", ["louder"]],
  ["睡着之后别再响", ["untilAsleep"]],
  ["慢慢变小，到我睡着时没声", ["untilAsleep"]],
  ["放半个钟头就别放了就半个钟头", ["timer 30"]],
  ["等我睡着就结束", ["untilAsleep"]],
  ["定时换成两个小时", ["timer 120"]],
  ["来海浪，不要这个", ["play sea"]],
  ["雨声很好但是里面的雷声能不能去掉", ["remove thunder"]],
  ["把雷声抹掉", ["remove thunder"]],
  ["换首自然点的", ["another"]],
  ["声音改为三成", ["softer"]],
  ["切到欢快一点的", ["another"]],
  ["把那层哼哼关了", []],
  ["听完这首就停", []],
])("%s", (words, wishes) => {
  expect(readSoundWishes(words).map(tell)).toEqual(wishes);
});
