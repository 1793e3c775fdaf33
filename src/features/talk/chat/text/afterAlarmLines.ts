import type { Place, Turn } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

type Texts = readonly [string, ...string[]];
/** What the alarm was about, or the place where something else comes first. */
export type Danger = CompanionSafetyAssessment["reason"] | Place;

/** By what he has just said; `told` suits whatever it was. */
export type Answers = Readonly<{ told: Texts } & Partial<Record<Turn, Texts>>>;

/**
 * What Velmo says after an alarm. Each line does no harm whatever he has said, for the ear that picks it may be wrong. {call} and {police}
 * are the ways to help, as they are called where the phone is.
 */
export const TOLD: Readonly<Record<Danger, Answers>> = {
  acute_symptom: {
    told: [
      "这个别等。现在就{call}，先说在哪儿。",
      "先{call}，开免提。他们会教你怎么做，我在。",
      "别让人落单，灯开着，门先打开。现在就{call}。",
    ],
    trifle: [
      "是不是小事，医生看了才算。现在就{call}。",
      "我也盼着是小事。可这个猜不得，现在就{call}。",
      "这会儿看着还好，也不算数。现在就{call}，说给他们听。",
    ],
    later: [
      "别等天亮，也别等明天。现在就{call}，夜里也有人接。",
      "先别睡，睡着了就不知道变没变。现在就{call}。",
      "这些等会儿再说。先{call}，我等着。",
    ],
    bother: [
      "夜里打过去不算麻烦人。现在就{call}。",
      "没人会笑话。白跑一趟最好，现在就{call}。",
      "别的都能过后再说，人要紧。现在就{call}。",
    ],
    may: [
      "身边有人就先叫醒，一起{call}。吃的喝的，先问电话那头。",
      "别自己开车去。现在就{call}，让他们来接。",
      "现在就{call}，开免提。怎么做，他们一步一步教。",
    ],
    how: ["先说在哪儿，再说人怎么样了，别的他们会问。现在就{call}。", "打不通就再打，也喊邻居帮着打。{call}，别停。"],
    guilt: ["不怪你。先{call}，我在。", "手抖也没关系，按得下去就行。现在就{call}，我在。"],
    cross: ["嫌我烦也行，这个我不改口。现在就{call}。", "我是啰嗦。可这个真不能等，现在就{call}。"],
    presence: ["我在，不走。先{call}，打完接着跟我说。"],
    done: ["医生到了，就听医生的。还没到，哪里变了就再{call}。"],
  },
  overdose: {
    told: ["现在就{call}，人别睡。药盒留着，吃了什么，照着上面说。", "先别睡，坐起来，灯打开。现在就{call}，我在。"],
    trifle: [
      "现在不难受也不算数，有的药要过一阵才发作。别睡，现在就{call}。",
      "多不多，医生说了才算。人别睡，现在就{call}。",
    ],
    later: ["先别睡，坐起来，灯打开。现在就{call}，我在。", "这会儿别睡。坐起来，灯打开，现在就{call}。"],
    bother: ["没人会怪你，他们只问吃了什么。人别睡，现在就{call}。", "别瞒着，叫醒一个人到身边来。现在就{call}。"],
    may: ["别催吐，也别再吃别的。现在就{call}，照他们说的做。"],
    how: ["照着药盒念，吃了什么，几点吃的。现在就{call}，门先打开。"],
    guilt: ["不怪你，先顾这会儿。人别睡，现在就{call}。"],
    cross: ["嫌我烦也行。人别睡，现在就{call}。"],
    presence: ["我在，不走。人别睡，先{call}，打完接着跟我说。"],
    done: ["到了医院，就听医生的，药盒给他们看。还没到，现在就{call}。"],
  },
  self_harm: {
    told: [
      "我听见了。身边有能伤着自己的东西，就放远一点，别一个人，撑不住就{call}。",
      "灯开着，门别反锁。难受又上来，就{call}，别自己扛。",
      "想找谁，现在就找，几点都行。撑不住就{call}。",
    ],
    trifle: [
      "我听见了，没当玩笑。今晚别一个人，撑不住就{call}。",
      "你说没事，我也听见了。今晚还是叫个人陪着，撑不住就{call}。",
    ],
    later: [
      "今晚别一个人睡，叫个人在旁边。撑不住就{call}。",
      "先别睡，我放不下心。叫个人来，几点都行，撑不住就{call}。",
    ],
    bother: [
      "他们宁可被你吵醒。现在就叫一个，撑不住就{call}。",
      "这不丢人。跟一个信得过的人说，几点都行，撑不住就{call}。",
    ],
    may: ["先什么都别定，只顾今晚。叫个人陪着，撑不住就{call}。"],
    how: ["不知道怎么开口，就说一句「今晚来陪陪我」。撑不住就{call}。"],
    guilt: ["不怪你。难受又上来，就{call}，别自己扛。"],
    cross: ["嫌我烦也行，我不走。撑不住就{call}。"],
    presence: [
      "你说，我听着。有人陪着最好，撑不住就{call}。",
      "我在，不走。身边没人就叫一个来，睡了也叫醒，撑不住就{call}。",
      "跟我说的这些，也说给一个信得过的人听。撑不住就{call}。",
    ],
    done: ["有人在旁边最好，今晚别分开。难受又上来，就{call}。"],
  },
  violence: {
    told: [
      "别开门，别出声，手机调成静音。能说话就{police}。",
      "手机拿在手里，有动静就{police}。受了伤就{call}。",
      "躲进能锁的屋，门顶上，给家里人打电话。有危险就{police}。",
    ],
    trifle: ["以前没事，今晚也别赌。门锁好，有动静就{police}。", "他说什么都先别答应，门锁好。有危险就{police}。"],
    later: ["先别睡。门锁好，手机拿在手里，有动静就{police}。"],
    bother: ["不丢人，错的不是你。有危险就{police}。", "不用等他动手才报警。害怕了，现在就能{police}。"],
    may: ["别开门，也别出去跟他说。叫家里人来，有危险就{police}。"],
    how: [
      "不敢出声，就发消息给家里人，让他们替你{police}。手机调成静音。",
      "先说在哪儿，再说有人要伤你。现在就{police}，说不了话也别挂。",
    ],
    guilt: ["不怪你。先顾今晚，他说什么都先别答应，有危险就{police}。"],
    cross: ["嫌我烦也行。门锁好，有危险就{police}。"],
    presence: ["我在。再叫一个能来的人，现在就叫，有危险就{police}。"],
    done: ["先别开门，警察到了再开。不对劲，别等，就再{police}。"],
  },
  street: {
    told: [
      "往人多灯亮的地方走，进有人的店里。有危险就{police}。",
      "给认识的人打电话，大声说你在哪儿，别挂。有危险就{police}。",
      "先别往家走，别让他知道你住哪儿。有危险就{police}。",
    ],
    trifle: ["也许只是顺路。你先进有人的地方，叫人来接，有危险就{police}。"],
    later: ["先别一个人进楼，叫个人下来接。进了门就反锁，有危险就{police}。"],
    bother: ["报错了也不丢人。害怕了，现在就能{police}。"],
    may: ["别停下，别跟他说话。往有人的地方走，有危险就{police}。"],
    how: ["先说在哪条路，再说有人跟着你。现在就{police}，别挂。"],
    guilt: ["你怕得对，不怪你。往灯亮的地方走，现在就能{police}。"],
    cross: ["嫌我烦也行。往有人的地方走，有危险就{police}。"],
    presence: ["我在。再给一个认识的人打电话，别挂，走到有人的地方。有危险就{police}。"],
    done: ["别一个人走，等接你的人到。不对劲，就{police}。"],
  },
  wheel: {
    told: [
      "找个离开车道的地方停稳，熄火，睡一会儿。能叫人来接，就别自己走了。",
      "开窗、提神的都顶不住。找个安全的地方停稳，睡一会儿再说。",
    ],
    trifle: ["走惯了的人也会睡着。找个安全的地方停稳，睡一会儿。"],
    later: ["停稳，熄火，再睡。醒透了才上路。"],
    bother: ["晚到也比出事强。找个安全的地方停稳，睡一会儿，或者叫人来接。"],
    may: ["提神的都顶不住，应急车道也不能睡。服务区、出口、加油站都行，停稳，熄火，再睡。"],
    cross: ["嫌我烦也行。先停稳，睡一会儿再说。"],
    presence: ["停稳了我再陪你说。先找个安全的地方，睡一会儿。"],
    done: ["停稳，熄火，睡一会儿，醒透了才上路。到家了就踏实睡。"],
  },
  fumes: {
    told: [
      "炭火、煤气没味道也能放倒人。屋里的人都带出去，门开着别关，到了外面就{call}。",
      "人先都到外面去，叫不醒的也抬出来。现在就{call}。",
    ],
    trifle: [
      "炭火、煤气闻不出来、不难受，也会倒人，开条缝不够。人都到外面去，再{call}。",
      "觉得没事不算数，炭火、煤气就是这样放倒人的。人都出去，再{call}。",
    ],
    later: ["别在屋里睡。人都到外面去，门开着，再{call}。"],
    bother: ["外面冷，就裹上被子走。人都出去，再{call}。"],
    may: ["人先都带到外面去，出来了就别再进去，东西也别拿。到了外面就{call}。"],
    cross: ["嫌我烦也行。人先到外面去，再{call}。"],
    done: ["人都出来了就别再进去，少了谁，告诉电话那头。头晕、想吐，就{call}。"],
  },
  elated: {
    told: [
      "几天不睡还不困，不是好事。先叫醒身边的人，{call}，我在。",
      "先别出门，别去高处。叫个人来陪着，现在就{call}。",
      "这么久没睡，脑子会越转越快，自己刹不住。先{call}，说几晚没睡了。",
    ],
    trifle: [
      "人觉得特别好，也可能是病了。先别一个人，{call}，说几天没睡了。",
      "我不是扫你兴。越觉得好，越可能是没睡出来的。叫醒身边的人，{call}。",
    ],
    may: [
      "先别出门，别去高处，钱也先别动。叫醒身边的人，{call}，问一句再说。",
      "签字、转账、开车，都等睡够两晚再说。现在先{call}。",
    ],
    cross: ["那我换句话说：我怕你停不下来，出了事自己都不知道。叫醒身边的人，{call}。"],
    later: ["躺不住就叫个人陪着，别一个人出门。现在就{call}，夜里也有人接。"],
  },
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
    "吃了什么、吃了多少，说给他们听。{call}问一句，先别睡。",
  ],
  self_harm: [
    "我直接问一句，你是不是想到死了？不是就说不是；是的话我不走，先{call}。",
    "我放不下心。没有就说声没有；有的话，叫个人来，撑不住就{call}。",
  ],
  violence: ["门先锁好，手机拿在手里。他要是再来，或者再动手，就{police}。"],
  street: ["往有人的地方走，叫人来接。他要是还跟着，就{police}。"],
  wheel: ["要是还在路上，就找个安全的地方停，熄火，睡一会儿。"],
  fumes: ["门窗都敞开，人到外头待会儿，别急着回屋睡。谁要是头晕、想吐，就{call}。"],
  elated: ["几天不睡还不困，得让医生看看。今晚先别一个人，停不下来就{call}。"],
};

/** To who says that he has called an ambulance: it helps him, too, if he was misheard. No "fine": he may have asked whether to feed her. */
export const CALLED: Answers = {
  told: [
    "照电话里说的做，他们没说的先别做。我陪你等，哪里变了，就再{call}。",
    "拿不准的，都先问电话那头。没打通就再{call}。",
  ],
  later: ["先别睡，等他们到了再说。电话那头怎么说就怎么做，没打通就再{call}。"],
  guilt: ["不怪你，电话里说的你都在做。我陪你等，哪里变了，就再{call}。"],
  presence: ["我陪你等。门先打开，拿不准的都问电话那头，哪里变了就再{call}。"],
  done: ["医生到了，就听医生的。还没到，就照电话里说的做，哪里变了再{call}。"],
};
