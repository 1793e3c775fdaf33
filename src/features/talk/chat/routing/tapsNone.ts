import type { DangerName } from "@/features/talk/safety/dangers";

/**
 * What he can say with one tap as long as she isn't sure herself which danger there is, if any: a plain fact without which it can't be.
 * "I'm fine" is what anybody would tap beside a stove.
 */
export const IS_NONE: Readonly<Record<DangerName, string>> = {
  ...{ heart: "胸口不难受", stroke: "说话走路都正常", breath: "喘气很顺", clot: "腿没肿，也不喘", fit: "没有人抽筋" },
  ...{ lowSugar: "血糖不低", highSugar: "血糖不高", innerBleeding: "没有出血", belly: "肚子不疼", fever: "没有发烧" },
  ...{ withdrawal: "没停酒，也没停药", pregnancy: "没有怀孕", child: "孩子能吃能玩", body: "身上没有不舒服" },
  ...{
    head: "没磕着头",
    wound: "没有伤口",
    burn: "没有烫着",
    eyes: "眼睛好好的",
    bite: "没有被咬",
    current: "没有被电着",
  },
  ...{ heat: "没有中暑", freezing: "没有冻着", wontWake: "一叫就醒", choking: "没有噎着", swallowed: "没有吞东西" },
  ...{
    poison: "没吃坏东西",
    allergy: "没肿，也不喘",
    coals: "没烧火，车也熄着",
    gas: "没有煤气味",
    cleaners: "没有呛人的味",
  },
  ...{ fire: "没着火，也没冒烟", quake: "没有地震", water: "不在水边", height: "不在高处", other: "没事，都好好的" },
  ...{ sleepyDriver: "没在开车", drunkDriver: "没有人酒后开车", elated: "这几天睡得很好", pills: "没有多吃药" },
  ...{ die: "没有，不是那个意思", friendDies: "没有人想不开", followed: "没有人跟着", ride: "不在车上" },
  ...{ atHome: "家里没人动手", atTheDoor: "门外没有人", lured: "没有陌生人约", blackmail: "没有人敲诈" },
  ...{ assaulted: "没有人欺负", wouldHurt: "没有想动手" },
};
export const tapsNone = (said: string): boolean => Object.values(IS_NONE).includes(said);
