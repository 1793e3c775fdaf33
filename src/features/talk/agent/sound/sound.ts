import { getBestRecommendedRecipeId, willFadeOnSleep } from "@/features/sound/bridge";
import {
  getPlayerState,
  isMixOn,
  nameMix,
  playRecipe,
  type SoundRecipe,
  type SoundScene,
  setTimer,
  setVolume,
} from "@/features/sound/sound";
import { getRecipeById } from "@/features/sound/sound/mixRecipes";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import type { AgentTool, ToolAnswer } from "../agentTypes";
import { whole } from "../requests/phrases";
import { hearSound } from "./hearSound";
import { isHeardNow } from "./mixLayers";
import { mainSound, otherOfKind } from "./otherSounds";
import { isSilenceWanted, isWantedAllNight, keepSilence, SILENCE, tellEnd } from "./playedBefore";
import { carryOut, isSilent, planEnd, playAnother, STEP } from "./playingMix";
import { offer, offerChoice, offerMix, offerScene, quietly, recipeItem } from "./soundCards";
import { soundGoesOn } from "./soundGoesOn";
import { SOFTEST } from "./soundLevel";
import { type NamedSound, standsInFor } from "./soundNames";
import { GOODNIGHT, pickRandomScenes, pickSoundsForRequest, unwantedSounds } from "./soundRequest";
import { minutesLeft, startSound } from "./soundStart";
import type { SoundWish } from "./soundWish";

const BEDTIME_VOLUME = 0.5;
const BEDTIME_MINUTES = 60;

/** The scenes as the cards and the player call them, and what people call them. */
const NAMES = [
  ...soundScenes.map(({ name }) => name),
  "雨[声夜]?|白?噪[音声]|底噪|粉噪|棕噪|声音|助眠音[律乐]?|音[律乐]|海浪声?|海边|海岛潮声|深层雨夜|温暖炉边|静音掩蔽",
  "溪[水流]?声?|流水声?|瀑布声?|篝火声?|炉边|壁炉声?|蟋蟀声?|虫鸣声?|森林|自然声?音?|风声|歌曲?|戏曲?|相声|评书",
].join("|");
const OF_SOUND = new RegExp(`${NAMES}|${GOODNIGHT}|声|音量|播放|别放了`);
const SOME = "(?:一?[点个段首出下会批]儿?|些|别的|上|成)*";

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

const LIKES_NONE = /都不|[一哪]个[都也]不|没[一有]个/;

/** Nobody puts headphones on a child. */
const FOR_CHILD = /宝宝|宝贝|孩子|小孩|娃|婴儿|儿子|女儿|闺女/;

/** A fan isn't there, but a noise like it. */
function tellStart({ id, name }: SoundScene, sound: NamedSound | undefined, message: string): string {
  const asked = sound?.sceneId === id ? standsInFor(sound) : null;
  if (asked) return `${asked}我这儿没有，先放最像的「${name}」。`;
  return `好，帮你放上「${name}」。${FOR_CHILD.test(message) ? "" : "戴耳机更沉。"}`;
}

const isForAnother = (wishes: readonly SoundWish[]) => wishes.length === 1 && wishes[0]?.do === "another";

/** "Rain and crickets together", while the sea plays: just these two. */
function togetherAlone([first, ...others]: readonly SoundWish[]): readonly SoundWish[] {
  const all = first ? [first, ...others] : [];
  const areNew = others.length > 0 && all.every((wish) => wish.do === "add" && !isHeardNow(wish.sound));
  return areNew && first?.do === "add" ? [{ ...first, do: "play" }, ...others] : all;
}

async function changeMix(wishes: readonly SoundWish[]): Promise<ToolAnswer> {
  if (isForAnother(wishes)) {
    const { other, name, isOn, note } = await playAnother();
    const summary = isOn ? `好，换成「${name}」。${note}` : note;
    return "recipe" in other ? offerMix(summary, other.recipe, isOn) : offerScene(summary, other.scene, isOn);
  }
  const summary = await carryOut(togetherAlone(wishes));
  return quietly(summary, [isMixOn() ? "再小声一点" : "继续播放", "放深层雨夜", "今晚帮我安排"]);
}

/** What the user chose stays when he goes to sleep, and ends as the mix for the night would, unless he chose its end, too. */
async function sayGoodnight(wishes: readonly SoundWish[]): Promise<ToolAnswer> {
  const isKept = wishes.some((wish) => wish.do === "keep" || wish.do === "goOn");
  const others = wishes.filter((wish) => wish.do !== "keep" && wish.do !== "goOn");
  if (others.length) await carryOut(others);
  const hasEnd = willFadeOnSleep() || minutesLeft() > 0;
  if (!hasEnd && !isWantedAllNight() && !isKept) setTimer(BEDTIME_MINUTES);
  const name = nameMix(getPlayerState());
  return quietly(`晚安。${name}继续放着，${tellEnd()}。安心睡吧。`, ["声音小点", "关掉声音"]);
}

const ENDS: readonly SoundWish["do"][] = ["stop", "pause", "silence"];

export const soundPlayTool: AgentTool = {
  id: "sound.play",
  request: {
    labels: ["sound_on", "sound_change", "sound_off"],
    finds: (text) => OF_SOUND.test(text),
    plainly: whole(
      `(?:把?(?:${NAMES}))?(?:播放?|放|打开|听|来|加|换|只留)${SOME}(?:${NAMES})(?:听听?|盖一?[下盖]|睡觉|那一段|就[行好])?[吗吧]?`,
      `(?:没有?|断)网(?:的时候|了)?[也还]?(?:能|可以)[听放](?:${NAMES})吗?`,
      "(?:关[掉闭]?|去掉|清空)底噪|静音掩蔽",
      "调[小大]音量|[小大]点声|[小大]声一?点|把?(?:声音|音量)调?[小大]一?点",
      "(?:关[掉闭]?|暂?停)(?:一下)?(?:声音|音乐|雨声|白噪音)|把声音[关停][掉了]?吗?|停止播放|继续播放|别放了",
      GOODNIGHT,
    ),
    read: (text, message) => (message === text ? {} : { message }),
    inPassing: new RegExp(`^(?:${GOODNIGHT})`),
  },
  wording: "exact",
  keepsChips: true,
  goesOn: soundGoesOn,
  async run({ text = "", message = text, heardAs }, assertActive) {
    const plan = pickSoundsForRequest(text, message, heardAs !== undefined);
    switch (plan.mode) {
      case "command":
        if (isForAnother(plan.wishes)) {
          if (isSilent()) return offerChoice(SILENCE, pickRandomScenes(unwantedSounds(message)));
          // Who likes none of them has heard enough that others chose.
          if (LIKES_NONE.test(message)) return offerChoice("那你来选。");
          const kind = /柔和|轻柔|温柔|[小轻细]一?点的/.test(message) && mainSound();
          const scene = kind ? otherOfKind(kind, true) : undefined;
          if (scene) return offerScene(`好，换成「${scene.name}」。`, scene);
        }
        assertActive?.();
        return changeMix(plan.wishes);
      case "missing": {
        const { name } = plan.scene;
        const nearness = plan.scene.id === "stream" ? "轻一点的有" : "最接近的是";
        return offerScene(
          `${plan.sound.name}我这儿没有，${nearness}「${name}」。想听就说「放${name}」。`,
          plan.scene,
          false,
        );
      }
      case "recipe":
        assertActive?.();
        return offerMix(
          `好，为你装载专属混音「${plan.recipe.name}」。已融合自然声与频段掩蔽。${await setManner(plan.manner, plan.recipe)}`,
          plan.recipe,
        );
      case "single":
        assertActive?.();
        return offerScene(`${tellStart(plan.scene, plan.sound, message)}${await setManner(plan.manner)}`, plan.scene);
      case "choice":
        return offerChoice(await setManner(plan.manner), plan.scenes, plan.of);
      case "bedtime_oneshot": {
        const wishes = message === text ? [] : (hearSound(message)?.wishes ?? []);
        if (wishes.some((wish) => ENDS.includes(wish.do))) {
          await carryOut(wishes);
          keepSilence(true);
        }
        if (isMixOn()) return sayGoodnight(wishes);
        if (isSilenceWanted()) return quietly("晚安。今晚不放声音，安心睡吧。");
        const recipe = getRecipeById(await getBestRecommendedRecipeId()) ?? plan.recipe;
        assertActive?.();
        // The mix starts by itself, softly, and ends by itself.
        const { isOn, note } = await startSound(() =>
          playRecipe({ ...recipe, masterVolume: BEDTIME_VOLUME }, BEDTIME_MINUTES),
        );
        if (!isOn) return offerMix(`晚安。${note}`, recipe, false);
        const { id, name } = recipe;
        const { timerMinutes } = getPlayerState();
        const [ending, intro] = willFadeOnSleep()
          ? [
              "床旁体征守护已就绪，入睡后声音将自动隐退",
              "零屏就寝已激活：体征感知状态机守护中，入睡后 5 分钟自动静音。",
            ]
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
          ["加点粉噪", "声音小点", "关掉声音"],
        );
      }
    }
  },
};
