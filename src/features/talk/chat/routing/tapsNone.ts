import type { DangerName } from "@/features/talk/safety/dangers";
import { currentChatMessages } from "../model/chatStore";

/** What stands to be tapped below her last words. */
export const offeredNow = (): readonly string[] =>
  currentChatMessages().findLast(({ role }) => role === "ai")?.suggests ?? [];

/** To "are you all right?". */
export const IS_WELL = "没事，都好好的";

/**
 * What he can say with one tap as long as she has only asked: that there is no such danger. Only of what anybody sees at a glance, or
 * knows of himself: who has taken two pills with his beer believes that he hasn't taken too many, and who shook the child that its head
 * hit nothing.
 */
export const IS_NONE: Readonly<Partial<Record<DangerName, string>>> = {
  ...{ other: IS_WELL, body: "身上没有不舒服", wound: "没有伤口", bite: "没有被咬", quake: "没有地震" },
  ...{ die: "没有，不是那个意思", friendDies: "没有人想不开", atTheDoor: "门外没有人", followed: "没有人跟着" },
  ...{ ride: "不在车上", atHome: "家里没人动手", lured: "没有陌生人约", blackmail: "没有人敲诈" },
};
/** "没有地震", said of the news, ends nothing. */
export const tapsNone = (said: string): boolean => Object.values(IS_NONE).includes(said) && offeredNow().includes(said);
