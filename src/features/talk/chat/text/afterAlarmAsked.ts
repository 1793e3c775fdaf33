import type { Danger } from "@/features/talk/safety/learnt/afterKinds";
import type { Texts } from "./afterAlarmLines";

/** What would be serious, and what to do then. */
const SIGNS = {
  body: "要是喘不上气、胸口疼、说话不清，或者人叫不醒，别等，先{call}。",
  pills: "别再加药，也别喝酒。要是心慌、想吐，或者困得睁不开眼，别睡，先{call}。",
  fumes: "先把窗打开，去看看里头的人。要是头晕、想吐，人都出去，再{call}。",
  violence: "门先锁好，手机拿在手里。他要是再来，或者再动手，就{police}。",
  wheel: "要是眼皮发沉，就找个安全的地方停，熄火，睡一会儿。",
};

/** To who was only asked, and may well be in no danger: he plays it down, or speaks of something else. */
export const ASKED_ONCE: Partial<Record<Danger, Texts>> = {
  // No list of signs: whoever has none of them would take himself for well.
  body: [
    "但愿是小事。隔着手机我看不出来，现在就{call}问一句，他们说没事才算。",
    "我也盼着没事。拿不准才更该问，{call}，说一句就行。",
  ],
  despair: [
    "我直接问一句，你是不是想到死了？不是就说不是；是的话我不走，先{call}。",
    "我放不下心。没有就说声没有；有的话，叫个人来，撑不住就{call}。",
  ],
};

/** To who says no more than that there is no danger. Despair was asked about outright, and is believed. */
export const DENIED: Partial<Record<Danger, string>> = {
  body: `好。${SIGNS.body}`,
  pills: `好。${SIGNS.pills}`,
  fumes: `好。${SIGNS.fumes}`,
  violence: `好。${SIGNS.violence}`,
  wheel: `好。${SIGNS.wheel}`,
};
