import { expect, it } from "vitest";
import { asksAboutOwnSleep } from "./ownSleep";

const OWN = `给个数，昨儿睡了几个钟头|换了枕头以后深睡有变多吗|我是不是越睡越晚了最近|周末比工作日多睡多少|昨晚深睡有一个钟头没
  琴晚深層睡眠得幾多？|媽媽說我昨晚打呼，是真的嗎`;
const OTHER = `成年人睡几个小时合适|浓茶几点以后就不能喝了|俺同事说他昨晚深睡才二十分钟|宝宝昨晚醒了几次|今天好开心呀|我好孤独|昨晚那个电影叫什么`;
const split = (list: string) => list.split(/\||\n\s*/);

it.each([...split(OWN).map((text) => [text, true] as const), ...split(OTHER).map((text) => [text, false] as const)])(
  "%s: %s",
  (text, isOwn) => {
    expect(asksAboutOwnSleep(text)).toBe(isOwn);
  },
);
