import {
  getPlayerState,
  isMixOn,
  playRecipe,
  type SoundRecipe,
  type SoundScene,
  setVolume,
} from "@/features/sound/sound";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import type { AgentTool, AssertActive, ToolAnswer } from "../agentTypes";
import { whole } from "../requests/phrases";
import { answerGoodnight, GOODNIGHT, isOffToBed, SAYS_GOODNIGHT } from "./goodnight";
import { hearSound } from "./hearSound";
import { pickRandomScenes } from "./otherSounds";
import { readCommand } from "./plainWishes";
import { SILENCE } from "./playedBefore";
import { changePlaying, planEnd, playAnother, STEP } from "./playingMix";
import { offerChoice, offerMix, offerScene, quietly } from "./soundCards";
import { soundGoesOn } from "./soundGoesOn";
import { SOFTEST } from "./soundLevel";
import { type NamedSound, soundsNamedIn, standsInFor } from "./soundNames";
import { planAsked, planHeard } from "./soundRequest";
import { minutesLeft, startSound } from "./soundStart";
import type { SoundWish } from "./soundWish";
import { isSilent } from "./whatPlays";

/** The scenes as the cards and the player call them, and what people call them. */
const NAMES = [
  ...soundScenes.map(({ name }) => name),
  "雨[声夜]?|白?噪[音声]|底噪|粉噪|棕噪|声音|助眠音[律乐]?|音[律乐]|海浪声?|海边|海岛潮声|深层雨夜|温暖炉边|静音掩蔽",
  "溪[水流]?声?|流水声?|瀑布声?|篝火声?|炉边|壁炉声?|蟋蟀声?|虫鸣声?|森林|自然声?音?|风声|歌曲?|戏曲?|相声|评书",
].join("|");
const OF_SOUND = new RegExp(`${NAMES}|${GOODNIGHT}|声|音量|播放|别放了`);
const SOME = "(?:一?[点个段首出下会批]儿?|些|别的|上|成)*";

const BEGINS = whole(
  `(?:把?(?:${NAMES}))?(?:播放?|放|打开|听|来|加|换|只留)${SOME}(?:${NAMES})(?:听听?|盖一?[下盖]|睡觉|那一段|就[行好])?[吗吧]?`,
  `(?:没有?|断)网(?:的时候|了)?[也还]?(?:能|可以)[听放](?:${NAMES})吗?|静音掩蔽`,
  GOODNIGHT,
);

const SOFTLY = 0.35;

/** "Softly", "for half an hour": set before the sound begins; answers what to say of its end. */
async function setManner(manner: readonly SoundWish[], recipe?: SoundRecipe): Promise<string> {
  let ending = "";
  for (const wish of manner) {
    const { volume } = getPlayerState();
    if (wish.do === "timer" || wish.do === "untilAsleep") ending = planEnd(wish);
    if (wish.do === "louder") setVolume(Math.min(1, volume + STEP));
    if (wish.do !== "softer" && wish.do !== "loudness") continue;
    const softly = Math.max(SOFTEST, Math.min(SOFTLY, isMixOn() ? volume - STEP : volume));
    const masterVolume = wish.do === "loudness" ? wish.level : softly;
    setVolume(masterVolume);
    // A mix that is started later would bring its own loudness.
    if (recipe) await startSound(() => playRecipe({ ...recipe, masterVolume }, minutesLeft()));
  }
  return ending;
}

/** Nobody puts headphones on a child, nor on who must hear it cry. */
const HAS_CHILD = /宝宝|宝贝|孩子|小孩|娃|婴儿|儿子|女儿|闺女/;

/** A fan isn't there, but a noise like it. */
function tellStart({ id, name }: SoundScene, sound: NamedSound | undefined, told: readonly string[]): string {
  const asked = sound?.sceneId === id ? standsInFor(sound) : null;
  if (asked) return `${asked}我这儿没有，先放最像的「${name}」。`;
  return `好，帮你放上「${name}」。${told.some((text) => HAS_CHILD.test(text)) ? "" : "戴耳机更沉。"}`;
}

/** "Something else" than what plays. */
async function changeToAnother(message: string, assertActive?: AssertActive): Promise<ToolAnswer> {
  if (isSilent()) return offerChoice(SILENCE, pickRandomScenes(soundsNamedIn(message)));
  assertActive?.();
  const { other, name, isOn, note } = await playAnother();
  const summary = isOn ? `好，换成「${name}」。${note}` : note;
  return "recipe" in other ? offerMix(summary, other.recipe, isOn) : offerScene(summary, other.scene, isOn);
}

async function changeMix(wishes: readonly SoundWish[]): Promise<ToolAnswer> {
  const summary = await changePlaying(wishes);
  return quietly(summary, [isMixOn() ? "再小声一点" : "继续播放", "放深层雨夜", "今晚帮我安排"]);
}

export const soundPlayTool: AgentTool = {
  id: "sound.play",
  request: {
    labels: ["sound_on", "sound_change", "sound_off"],
    finds: (text) => OF_SOUND.test(text),
    plainly: { test: (text) => BEGINS.test(text) || readCommand(text) !== undefined },
    read: (text, message) => (message === text ? {} : { message }),
    inPassing: SAYS_GOODNIGHT,
  },
  wording: "exact",
  keepsChips: true,
  goesOn: soundGoesOn,
  async run({ text = "", message = text, heardAs, told = [] }, assertActive) {
    if (!heardAs && SAYS_GOODNIGHT.test(text))
      return answerGoodnight(text === message ? [] : (hearSound(message)?.wishes ?? []), assertActive, told);
    const plan = heardAs ? planHeard(text) : planAsked(text, message);
    switch (plan.mode) {
      case "command":
        if (plan.wishes.length === 1 && plan.wishes[0]?.do === "another") return changeToAnother(message, assertActive);
        assertActive?.();
        // What plays for somebody who goes to sleep has an end.
        return isMixOn() && isOffToBed(message) ? answerGoodnight(plan.wishes, assertActive) : changeMix(plan.wishes);
      case "recipe":
        assertActive?.();
        return offerMix(
          `好，为你装载专属混音「${plan.recipe.name}」。已融合自然声与频段掩蔽。${await setManner(plan.manner, plan.recipe)}`,
          plan.recipe,
        );
      case "single":
        assertActive?.();
        if (plan.sound && isOffToBed(message))
          return answerGoodnight([{ do: "play", sound: plan.sound }, ...plan.manner], assertActive);
        return offerScene(
          `${tellStart(plan.scene, plan.sound, [message, ...told])}${await setManner(plan.manner)}`,
          plan.scene,
        );
      case "choice":
        return offerChoice(
          plan.missing ? `${plan.missing.name}我这儿没有。` : await setManner(plan.manner),
          plan.scenes,
          plan.of,
        );
    }
  },
};
