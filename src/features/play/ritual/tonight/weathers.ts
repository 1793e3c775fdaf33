/*
 * Holds the fixed wording and colours for each weather of a night, in one table keyed by the
 * weather. The Record type makes the table complete: a weather added to the union fails to compile
 * until it has an entry here. Nothing here picks a weather or puts an echo into a text; the table
 * only supplies the pieces.
 */
import type { TonightWeather } from "./types";

interface WeatherTexts {
  title: string;
  /** What stands around the words that the user left. */
  withEcho: readonly [before: string, after: string];
  /**
   * A whole sentence that needs no quotation, since an echo may be empty and the pair above would
   * then close around nothing.
   */
  withoutEcho: string;
  careHint: string;
  /** The colours from the upper left to the lower right. */
  gradient: readonly [string, string, string];
}

export const WEATHERS: Readonly<Record<TonightWeather, WeatherTexts>> = {
  mist: {
    title: "未散的薄雾",
    withEcho: ["「", "」还浮在空气里，不必急着吹散。"],
    withoutEcho: "有些念头像雾，靠近才看得见。",
    careHint: "今晚偏收口：把一句话说完就够。",
    gradient: ["#1a2438", "#2a3a52", "#6b7c94"],
  },
  tide: {
    title: "封口的潮汐",
    withEcho: ["潮水退去，留下「", "」。"],
    withoutEcho: "涨落之间，给自己留一块干岸。",
    careHint: "先抽一幕把残留封住，再睡。",
    gradient: ["#0c1c28", "#163a48", "#3d7a8c"],
  },
  ember: {
    title: "余烬未熄",
    withEcho: ["火小了，但「", "」还温着。"],
    withoutEcho: "发泄过了，灰烬也需要安静。",
    careHint: "身体还醒着：选安抚向的一幕。",
    gradient: ["#1a1210", "#3a2218", "#8a4a32"],
  },
  courtyard: {
    title: "空庭待月",
    withEcho: ["院子空着，只放得下「", "」。"],
    withoutEcho: "空不是无，是今晚还能装一点柔。",
    careHint: "轻一点就好，不必填满。",
    gradient: ["#12181c", "#243038", "#5a6e6a"],
  },
  thin_ice: {
    title: "薄冰上的一步",
    withEcho: ["小心走过「", "」，不必一次破冰。"],
    withoutEcho: "绷着的地方，允许慢半拍。",
    careHint: "闸门半开：选短而收的一幕。",
    gradient: ["#101820", "#1e3040", "#7a9ab0"],
  },
  soft_rain: {
    title: "细雨入夜",
    withEcho: ["雨声里，「", "」轻了一些。"],
    withoutEcho: "软下来的时刻，适合被接住。",
    careHint: "今晚宜安抚，不必再加压。",
    gradient: ["#141820", "#243044", "#5a6a88"],
  },
  hollow: {
    title: "中空的回声",
    withEcho: ["空腔里还回着「", "」。"],
    withoutEcho: "空落落时，先点一盏很小的灯。",
    careHint: "给自己一个小小完成即可。",
    gradient: ["#101018", "#1c1c28", "#4a4860"],
  },
};

/**
 * The types promise an entry, but a value from outside them, such as an unknown weather in stored
 * data, gives undefined instead of throwing.
 */
export const weatherGradient = (weather: TonightWeather): readonly [string, string, string] | undefined =>
  WEATHERS[weather]?.gradient;
