/** How the chest is pressed, whatever stopped the heart. */
export const PRESSING = `	怎么按？	两手叠着，掌根压在两乳中间，往下按五厘米，松到底，一秒两下。不到一岁用两个大拇指，按四厘米。
	要按多久？	按到人动了、喘气了，或者来的人接手。累了就换人，别停。`;

/** Whoever gasps once in a while doesn't breathe. */
export const BREATHING_OR_NOT = `	怎么看喘不喘气？	看胸口起不起，最多看十秒。半天才倒一口气，也算不喘，马上按。
${PRESSING}`;

export const ON_THE_SIDE = `	怎么侧躺？	人翻向一边，上头那条腿弯着撑住，头稍往后仰，嘴朝下，吐了也不呛。`;

/** Who doesn't answer any more may still breathe: then he lies on his side. */
export const NO_ANSWER = `叫不应了	喘得匀就侧过来躺。不喘、半天才一口，就放平，使劲按胸口正中。现在就{call}，开免提。
${BREATHING_OR_NOT}
${ON_THE_SIDE}`;
