import type { Answers } from "./answerTypes";

/** What happened was much, little, late, near, odd or a pity. */
export const NEWS = {
  // A surprisingly great number or amount.
  soMany: { says: ["这么多啊。", "真不少。", "这么多呀？"] },
  // A price, a rent or a fee is too high.
  tooDear: { says: ["这么贵。", "抢钱呢。"] },
  // He sells or works and gets hardly anything for it.
  soldForNothing: { says: ["白忙活了。", "那不是亏了。"] },
  // Hours of waiting, standing, queueing, sitting.
  soLongTime: { says: ["真熬人。", "够久的。"] },
  // He is still at work or only now home.
  soLate: { says: ["这么晚啊。", "够晚的。", "都这么晚了。"] },
  // He must get up or start very early.
  soEarly: { says: ["这么早。", "这么早啊。"] },
  // The same nuisance once more.
  againThat: { says: ["又来。", "怎么又这样。", "没完没了的。", "怎么老这样。"] },
  // Missed by a hair: points, a bus, a win.
  almost: { says: ["就差一点。", "就差那么一点。", "就差一点点。"] },
  // It happens just now, just to him.
  ofAllTimes: { says: ["真会挑时候。", "偏挑这时候。", "赶得真巧。"] },
  // His file, work, savings in a game or photos are lost.
  allGone: { says: ["哎呀，心疼。", "这也太冤了。"] },
  // A sudden shout, bang, flash, or "wait!".
  startled: { says: ["吓我一跳。", "怎么了怎么了？", "哎哟，怎么了？"] },
  // Nearly an accident, and it went well.
  closeCall: { says: ["好险。", "太险了。"] },
  // Something uncanny: a shadow, a ghost story, an insect.
  creepy: { says: ["怪吓人的。", "听着发毛。", "想想都发毛。", "听得我都缩了。"] },
  // Something that can't be explained, a riddle of everyday.
  strange: { says: ["怪了。", "真怪。"] },
  // Many years have gone by; something was long ago.
  timeFlies: { says: ["一晃这么多年。", "这么多年了。", "都这么多年了。"] },
  // Chance was kind to him: a prize, a seat, the last one on the shelf.
  lucky: { mood: "glad", says: ["今天手气好。", "让你赶上了。"] },
  // He tells of many errands and chores, one after the other.
  busyDay: { says: ["一天没闲着。", "够忙活的。"] },
  // He tells what he dreamt.
  whatADream: { says: ["这梦。", "梦里什么都有。"] },
} satisfies Answers;
