import { clausesOf } from "@/core/plainText";
import { getBestRecommendedRecipeId, willFadeOnSleep } from "@/features/sound/bridge";
import { getPlayerState, isMixOn, nameMix, playRecipe, setTimer } from "@/features/sound/sound";
import { getRecipeById } from "@/features/sound/sound/mixRecipes";
import type { AssertActive, ToolAnswer } from "../agentTypes";
import { bare, whole } from "../requests/phrases";
import { isSilenceWanted, isWantedAllNight, keepSilence, tellEnd } from "./playedBefore";
import { changePlaying } from "./playingMix";
import { ADD_NOISE, offer, offerMix, quietly, recipeItem } from "./soundCards";
import { minutesLeft, startSound, tellMissing } from "./soundStart";
import { endsSound, type SoundWish } from "./soundWish";

/** How people say that they are off to bed. */
export const GOODNIGHT =
  "(?:好[吧的了啦]?|行|那)?我?(?:要|准备|先|去)?睡[了啦]|我?要睡觉[了啦]|我?去睡觉了|上床睡觉了|睡觉去啦";
export const SAYS_GOODNIGHT = new RegExp(`^(?:${GOODNIGHT})`);

const POLITELY =
  "velmo|好[的吧了啦呀]?|行[吧了啦]?|嗯+|得[嘞了]?|那|谢谢[你啦]*啊?|晚安|拜拜?|[明回]天?[见聊]|困了|今晚";
const MERE_GOODNIGHT = whole(`(?:${POLITELY})*(?:${GOODNIGHT})[啊哈呀哦喽]*(?:${POLITELY})*`);
const GOES_TO_BED = whole(`(?:${POLITELY})*我?(?:要|准备)睡觉?[了啦](?:${POLITELY})*`);
/** "I'm off to bed" begins the night. "Right, bed, I've got work tomorrow" tells of the day, and a goodnight in words is enough. */
export const beginsNight = (message: string): boolean =>
  MERE_GOODNIGHT.test(bare(message)) || clausesOf(message).some((clause) => GOES_TO_BED.test(bare(clause)));

/** "I'm off to bed, softer please": one clause of several says so. */
export const isOffToBed = (message: string): boolean =>
  clausesOf(message).some((clause) => MERE_GOODNIGHT.test(bare(clause)));

const BEDTIME_VOLUME = 0.5;
const BEDTIME_MINUTES = 60;

/** What the user chose stays when he goes to sleep, and ends as the mix for the night would, unless he chose its end, too. */
async function sayGoodnight(wishes: readonly SoundWish[]): Promise<ToolAnswer> {
  const isKept = wishes.some((wish) => wish.do === "keep" || wish.do === "goOn");
  const others = wishes.filter((wish) => wish.do !== "keep" && wish.do !== "goOn");
  const wasOn = isMixOn();
  const done = others.length ? await changePlaying(others) : "";
  if (!isMixOn()) return quietly(`晚安。${done}`);
  const hasEnd = willFadeOnSleep() || minutesLeft() > 0;
  if (!hasEnd && !isWantedAllNight() && !isKept) setTimer(BEDTIME_MINUTES);
  const name = nameMix(getPlayerState());
  return quietly(
    `晚安。${wasOn ? "" : tellMissing()}${name}${wasOn ? "继续放着" : "放上了"}，${tellEnd()}。安心睡吧。`,
    ["声音小点", "关掉声音"],
  );
}

const SLEEPS =
  /(?:终于|总算|可算|刚刚?)睡(?:着|下|熟)?了|(?:宝宝?|娃|孩子|儿子|女儿|闺女)[^，,。]{0,4}睡(?:着|下|熟)?了/;

/**
 * "I'm off to bed": what plays goes on, and in silence the mix of the night begins, unless the user wants none. `wishes`: what else he says
 * to the sound; `told`: what he has told this evening.
 */
export async function answerGoodnight(
  wishes: readonly SoundWish[],
  assertActive?: AssertActive,
  told: readonly string[] = [],
): Promise<ToolAnswer> {
  if (wishes.some(endsSound)) {
    await changePlaying(wishes);
    keepSilence(true);
  }
  // "Some fire, I'm off to bed": in silence the night begins with what he names.
  if (isMixOn() || wishes[0]?.do === "play") return sayGoodnight(wishes);
  if (isSilenceWanted()) return quietly("晚安。今晚不放声音，安心睡吧。");
  // A child that has just gone to sleep isn't woken by what nobody asked for.
  if (told.some((text) => SLEEPS.test(text))) return quietly("晚安。有人刚睡着，我就不出声了。", ["放雨声"]);
  const recipe = getRecipeById(await getBestRecommendedRecipeId()) ?? getRecipeById("deep_rain_night")!;
  assertActive?.();
  // The mix starts by itself, softly, and ends by itself.
  const { isOn, note } = await startSound(() =>
    playRecipe({ ...recipe, masterVolume: BEDTIME_VOLUME }, BEDTIME_MINUTES),
  );
  if (!isOn) return offerMix(`晚安。${note}`, recipe, false);
  const { id, name } = recipe;
  const { timerMinutes } = getPlayerState();
  const [ending, intro] = willFadeOnSleep()
    ? ["床旁体征守护已就绪，入睡后声音将自动隐退", "零屏就寝已激活：体征感知状态机守护中，入睡后 5 分钟自动静音。"]
    : timerMinutes
      ? [`${timerMinutes} 分钟后声音会慢慢淡出`, `这次播放 ${timerMinutes} 分钟，然后自动停止。`]
      : ["声音会陪你一整晚", "这次会一直播放，直到你关掉它。"];
  return offer(
    `晚安。已为你开启个人助眠配方「${name}」，${ending}。${note}安心睡吧。`,
    {
      title: `${name} · 伴眠守护`,
      intro,
      items: [recipeItem(recipe)],
      autoPlayId: id,
      source: "助眠音律 · 零屏就寝",
    },
    [ADD_NOISE, "声音小点", "关掉声音"],
  );
}
