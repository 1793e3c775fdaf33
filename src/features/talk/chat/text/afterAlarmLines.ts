import type { Place } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

type Texts = readonly [string, ...string[]];
/** What the alarm was about, or the place where something else comes first. */
export type Danger = CompanionSafetyAssessment["reason"] | Place;

/**
 * What Velmo says after an alarm, whatever he says: each line is true for who refuses help, asks whether it is serious, wants to sleep on
 * it or is alone. {call} and {police} are the ways to help, as they are called where the phone is.
 */
export const TOLD: Readonly<Record<Danger, Texts>> = {
  acute_symptom: [
    "这个别等。现在就{call}，先说在哪儿。",
    "现在就{call}。能不能吃、能不能睡，都先问他们。",
    "别自己开车去。现在就{call}，让他们来接。",
    "是不是小事，医生看了才算。现在就{call}。",
    "先{call}，开免提。他们会教你怎么做，我在。",
    "别让人落单，灯开着。现在就{call}。",
    "别等天亮，也别等明天。现在就{call}，夜里也有人接。",
    "要是在流血，就拿干净的布使劲按住，别松开看。现在就{call}。",
  ],
  overdose: [
    "现在就{call}，人别睡。药盒留着，吃了什么，照着上面说。",
    "别睡，别催吐，也别再吃别的。现在就{call}，照他们说的做。",
    "先别睡，坐起来，灯打开。现在就{call}，我在。",
    "现在不难受也不算数，有的药要过一阵才发作。别睡，现在就{call}。",
  ],
  self_harm: [
    "我听见了，没当玩笑。今晚别一个人，撑不住就{call}。",
    "要是在高处，在水边，先往里走，坐下来。撑不住就{call}，我不走。",
    "想找谁，现在就找，几点都行。药和刀放到够不着的地方，撑不住就{call}。",
    "要是有伤口，就拿干净的布使劲按住，别松开看。止不住，现在就{call}。",
    "我在，不走。身边没人就叫一个来，睡了也叫醒，撑不住就{call}。",
    "灯开着，门别反锁。难受又上来，就{call}，别自己扛。",
    "跟我说的这些，也说给一个信得过的人听。撑不住就{call}。",
    "你说，我听着。有人陪着最好，撑不住就{call}。",
  ],
  violence: [
    "别开门，别出声，手机调成静音。能说话就{police}。",
    "能走就去有人的地方，走不了就锁好门。有危险就{police}。",
    "不怪你。先顾今晚，他说什么都先别答应，有危险就{police}。",
    "手机拿在手里，有动静就{police}。受了伤就{call}。",
    "在路上就先别回家，进有人的店里，叫人来接。有危险就{police}。",
  ],
  wheel: [
    "车还没停，现在就找个安全的地方停下，熄火，睡一会儿。",
    "开窗、提神的都顶不住。停稳，熄火，睡一会儿再说。",
    "停稳，熄火，别急着走。困劲没过，先别上路。",
  ],
  fumes: [
    "先出去，屋里的人都带出去，门开着别关。到了外面就{call}。",
    "开条缝不够。人都到外面去，谁也别再进去，现在就{call}。",
  ],
};

/** What can only be said where these numbers reach somebody. */
export const IN_MAINLAND: Partial<Record<Danger, string>> = {
  self_harm: "不说话也行。想找人说说，可以打 {hotline}；有危险就{call}。",
  violence: "不方便出声，就把地址发短信到 12110；能说话就{police}。",
};

/** To who was only asked, and may well be in no danger. */
export const ASKED: Readonly<Record<Danger, Texts>> = {
  // No list of signs: whoever has none of them would take himself for well.
  acute_symptom: [
    "隔着手机我看不出来。还不对劲就别等，{call}问一句。",
    "我也盼着没事。拿不准才更该问，{call}，说一句就行。",
    "先别一个人扛，叫个人到身边来。一不对劲就{call}。",
    "我还惦记刚才那个。没好就别等天亮，{call}。",
    "夜里打过去也不算麻烦人。心里没底，就{call}。",
  ],
  overdose: [
    "别再加药，也别喝酒。要是心慌、想吐，或者困得睁不开眼，别睡，先{call}。",
    "吃了什么、吃了多少，照着药盒念给他们听。{call}，问一句再睡。",
  ],
  self_harm: [
    "我直接问一句，你是不是想到死了？不是就说不是；是的话我不走，先{call}。",
    "我放不下心。没有就说声没有；有的话，叫个人来，撑不住就{call}。",
  ],
  violence: ["门先锁好，手机拿在手里。他要是再来，或者再动手，就{police}。"],
  wheel: ["要是还在路上，就找个安全的地方停，熄火，睡一会儿。"],
  fumes: ["先把窗打开，去看看里头的人。要是头晕、想吐，人都出去，再{call}。"],
};

/** To who says that he has called an ambulance: it helps him, too, if he was misheard. No "fine": he may have asked whether to feed her. */
export const CALLED: Texts = [
  "照电话里说的做，他们没说的先别做。我陪你等，哪里变了，就再{call}。",
  "拿不准的，都先问电话那头。没打通就再{call}。",
];
