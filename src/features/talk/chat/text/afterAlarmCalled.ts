import type { Danger } from "@/features/talk/safety/learnt/afterKinds";
import type { LinesAfter } from "./afterAlarmLines";

/** Help is on its way. */
const COMING: LinesAfter = {
  any: [
    "重了就告诉电话那头，或者再打一遍。",
    "他们在路上了。哪里变了，记住，到了告诉他们。",
    "电话放手边，别占线，他们可能打回来。",
  ],
  playsDown: ["没事当然好，也等他们看过再说。"],
  refuses: ["人都在路上了，让他们看一眼。"],
  asksIfGrave: ["到了让他们看。你叫得对，先等着。", "人在路上了，你叫得及时。看着灯，跟我说话，一起等。"],
  waits: ["先别睡，等他们到。我陪着你等。"],
  takes: ["电话那头没让喂，就先什么都别喂，水也一样。", "先问电话那头。他们说行，才行。"],
  vomits: ["别催吐，等他们来。电话那头怎么说，就怎么做。"],
  drives: ["别自己走，照电话里说的地方等。"],
  far: ["他们会说在哪儿接。电话放手边，别占线。"],
  alone: ["能叫到人就叫一个，帮着开门。叫不到，我也在。"],
  asksHow: ["照电话里说的做。门开着，灯开着。"],
  called: ["好，打了就好。照他们说的做，我陪你等。", "好。照他们说的等，电话放手边。"],
  company: ["好，有人在就好。一起等，门开着。"],
  leaves: ["好，去吧。手机带着，我在。", "好，去吧。几点开始的，跟医生说一声。"],
  obeys: ["别急着走，证件放手边，待会儿带上。", "嗯，做得对。再等一会儿，我在。"],
  afraid: ["我在，不走。人在路上了，一起等。", "手抖就抖着。该做的你都做了，一起等。"],
  grieves: ["我听着呢。今晚你叫了人，也守在旁边。", "先不怪自己。你叫了人，这一步最要紧。"],
  reached: ["让他进来，一起等。"],
  talk: ["我听着呢，一起等。", "我在呢，你说。"],
};
const DESPAIR_CALLED: LinesAfter = {
  ...COMING,
  any: ["就这么跟他们说，跟我说的这样。我也在。", "人在路上了。待在有灯的地方，我在。"],
  called: ["好，打了就好。跟那头照实说，就像跟我说的这样。"],
  takes: ["酒和药先放下，等人来。我在。"],
  armed: ["先把它放到别的屋去，等人来。我在。"],
  leaves: ["好，去吧。跟医生照实说，就像跟我说的这样。"],
  obeys: ["好，就待在那儿，等人来。我在。"],
  grieves: ["我听着呢。人来了，也说给他听。"],
};

export const CALLED: Readonly<Record<Danger, LinesAfter>> = {
  body: COMING,
  pills: {
    ...COMING,
    called: ["好，打了就好。药盒拿在手里，先别睡。", "把药盒给他们看，照着上面的字念也行。"],
    obeys: ["好，药盒拿给他们看。先别睡，我在。"],
    leaves: ["好，去吧。吃下去的是什么，盒子瓶子都带上。"],
  },
  despair: DESPAIR_CALLED,
  edge: { ...DESPAIR_CALLED, any: ["人在路上了。离边上远一点，坐着等，我在。"] },
  violence: {
    ...COMING,
    any: ["他们在路上了。别开门，别出声。", "电话别挂，说不了话也别挂。"],
    called: ["好。电话别挂，听清来的是谁，再开门。"],
    company: ["好，跟信得过的人在一起，等警察来。"],
    leaves: ["好，人先走，东西别回头拿。"],
    obeys: ["好，就这样，别出声，等他们到。"],
    grieves: ["动手的是他，不怪你。人在路上了，我在。"],
    letsIn: ["先别开，警察到了再说。听清来的是谁。", "别答应他，也别出去。等警察来。"],
    talk: ["我在，不出声。"],
  },
  wheel: { ...COMING, any: ["先停好，等人来。别再自己开。"], drives: ["别再开了。停着，等人来。"] },
  fumes: {
    ...COMING,
    any: ["都在外面等，谁也别再进去。裹件衣服。", "重了就再打一遍。在外面等，别进去。"],
    called: ["好。都在外面等，谁也别再进去。裹件衣服。"],
    obeys: ["好，都在外面等，谁也别再进去。"],
    waits: ["先别睡，也别进屋。一起等。"],
  },
};

/** Others have taken over: a doctor, the police, somebody who stays with him; or the engine is off. */
const CARED_FOR: LinesAfter = {
  any: ["哪里不对，马上跟医生说。我在。", "听医生的。我在这儿，随时说。"],
  waits: ["医生说能睡就睡。我在。"],
  refuses: ["先别走，等医生说行了再走。", "好点了也让他们看完，有的会好一阵又重。"],
  playsDown: ["好点了也让他们看完，有的会好一阵又重。"],
  leaves: ["好，去吧。手机带着，我在。"],
  inCare: ["好，有人管了就好。我在。", "好，到了就好。听医生的，我在。"],
  obeys: ["好，就这样。我在。"],
  afraid: ["他们在呢，我也在。"],
  grieves: ["我听着呢。人送到了，这是你做的。"],
  talk: ["我听着呢。", "我在呢，你说。"],
};
/** Somebody is with who wanted to die. */
const ACCOMPANIED: LinesAfter = {
  ...CARED_FOR,
  any: ["把这句也说给身边的人听。又撑不住，就一起{call}。", "今晚两个人别分开，门别反锁。我也在。"],
  waits: ["好，跟他在一个屋里。夜里难受，就叫醒他。"],
  refuses: ["今晚别把人支走，就让他坐着。我也在。"],
  playsDown: ["好些了也别分开，今晚两个人在一起。"],
  company: ["好，今晚两个人在一起，别分开。跟我说的，也说一遍。"],
  inCare: ["好，有人陪着就好。今晚别分开，我也在。"],
  afraid: ["怕就拉着身边的人。我也在。"],
  grieves: ["我听着呢。也说给身边的人听。"],
};

export const IN_CARE: Readonly<Record<Danger, LinesAfter>> = {
  body: CARED_FOR,
  pills: { ...CARED_FOR, inCare: ["好，到了就好。药盒给医生看，我在。"] },
  despair: ACCOMPANIED,
  edge: ACCOMPANIED,
  violence: {
    ...CARED_FOR,
    any: ["今晚别回去。又有危险就{police}。", "受了伤就让医生看。他再找来，就{police}。"],
    inCare: ["好，到了就好。今晚别回去，他再找来就{police}。"],
    company: ["好，今晚就待在那儿，别回去。他再找来就{police}。"],
    waits: ["好，门锁好，手机放手边。他再找来就{police}。"],
    refuses: ["去不去你定。身上的伤先拍下来，以后用得上。"],
    playsDown: ["动手的是他，不怪你。今晚先别回去。"],
    letsIn: ["今晚先别见他，话也别答应。他再找来就{police}。"],
    grieves: ["动手的是他，不怪你。"],
  },
  wheel: {
    any: ["停着就好。困劲没过，先别上路。"],
    inCare: ["好，停好就好。要是在应急车道，双闪打开，人到护栏外头去。"],
    waits: ["嗯，门锁上，睡吧。"],
    talk: ["我听着呢。停着就好。"],
  },
  fumes: CARED_FOR,
};
