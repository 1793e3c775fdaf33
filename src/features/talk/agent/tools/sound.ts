/*
 * Handles requests for sound in the chat, from goodnight to a change of volume. The text is first
 * turned into a plan, and the plan's mode decides the answer: wishes for the running mix are
 * carried out by the player helpers, while mixes and scenes come back as cards, some naming an
 * item to play automatically. Goodnight goes further and starts the mix itself, with a volume cap
 * and a timer. Softness and an end time are taken from the whole message, before the card is
 * returned.
 */
import { getBestRecommendedRecipeId, willFadeOnSleep } from "@/features/sound/bridge";
import {
  getPlayerState,
  isMixOn,
  playRecipe,
  type SoundRecipe,
  type SoundScene,
  setVolume,
} from "@/features/sound/sound";
import { getRecipeById } from "@/features/sound/sound/mixRecipes";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import type { AgentPayload, AgentTool, SoundItem, ToolAnswer } from "../agentTypes";
import { said, whole } from "../requests/phrases";
import { readSoundManner, readSoundWishes, type SoundWish } from "../requests/soundWishes";
import { carryOut, isSilent, planEnd, playAnother, SILENCE } from "./playingMix";
import { GOODNIGHT, pickRandomScenes, pickSoundsForRequest, toSoundPayloadItem } from "./soundRequest";
import { minutesLeft, startSound } from "./soundStart";

const BEDTIME_VOLUME = 0.5;
const BEDTIME_MINUTES = 60;

/**
 * Mixes share one fixed icon and colour, unlike scenes, whose own are used.
 */
const recipeItem = ({ id, name, description }: SoundRecipe): SoundItem => ({
  id,
  name,
  description,
  iconKey: "sleep_melody",
  color: "#8b5cf6",
});

const offer = (
  summary: string,
  payload: Omit<Extract<AgentPayload, { kind: "sounds" }>, "kind">,
  followUpChips: string[],
): ToolAnswer => ({ summary, payload: { kind: "sounds", ...payload }, followUpChips });

/**
 * With mayPlay false the spread adds nothing, so the card has no autoPlayId and the sound is
 * merely offered.
 */
const offerMix = (summary: string, recipe: SoundRecipe, mayPlay = true): ToolAnswer =>
  offer(
    summary,
    {
      title: recipe.name,
      intro: recipe.description,
      items: [recipeItem(recipe)],
      ...(mayPlay && { autoPlayId: recipe.id }),
      source: "助眠音律 · 预设配方",
    },
    ["加点粉噪", "声音小点", "今晚帮我安排"],
  );

/**
 * When the scene is only offered, the first chip becomes the phrase that plays it, in place of one
 * that would add noise to it.
 */
const offerScene = (summary: string, scene: SoundScene, mayPlay = true): ToolAnswer =>
  offer(
    summary,
    {
      title: scene.name,
      intro: scene.description,
      items: [toSoundPayloadItem(scene)],
      ...(mayPlay && { autoPlayId: scene.id }),
      source: "助眠音律 · 聊天内播放",
    },
    [mayPlay ? "加点粉噪" : `放${scene.name}`, "换一批助眠音", "今晚帮我安排"],
  );

/**
 * Carries no autoPlayId, so the user picks. The default argument is evaluated on each call, which
 * gives a fresh draw every time no scenes are handed in.
 */
const offerChoice = (first: string, scenes = pickRandomScenes()): ToolAnswer =>
  offer(
    `${first}给你挑了 5 段，点播放就能听。想听哪段点哪段。`,
    {
      title: "今晚这几段",
      intro: "没有指定声音，Velmo随机挑了 5 段助眠音律。",
      items: scenes.map(toSoundPayloadItem),
      source: "助眠音律 · 聊天内播放",
    },
    ["换一批助眠音", "放雨声", "放深层雨夜"],
  );

const NATURE = "雨|海浪|海边|海岛潮声|溪|流水|瀑布|篝火|壁炉|炉边|蟋蟀|虫鸣|森林|自然|风声";
/** The scenes as the cards and the player call them. */
const NAMES = soundScenes.map(({ name }) => name).join("|");
/**
 * Scene names enter this pattern and the finder below unescaped. A new name is therefore
 * recognised without further work, but a character with a meaning in regular expressions would be
 * read as syntax.
 */
const SOUND = `(?:雨[声夜]?|噪[音声]?|音[律乐]?|海浪声?|海边|海岛潮声|溪[水流]?声?|流水声?|瀑布声?|篝火声?|炉边|壁炉声?|蟋蟀声?|虫鸣声?|森林|自然声音?|风声|${NAMES})`;

const SOFTLY = 0.35;

/** "Softly", "for half an hour": set before the sound begins; answers what to say of its end. */
async function setManner(text: string, recipe?: SoundRecipe): Promise<string> {
  // planEnd runs before any start below, because it may set the player's timer, and minutesLeft is
  // read only when the mix begins.
  const { isSoft, end } = readSoundManner(text);
  const ending = end ? planEnd(end) : "";
  if (isSoft) {
    // Softly can lower the volume but not raise it: 0.5 becomes 0.35, while 0.2 stays 0.2.
    const masterVolume = Math.min(SOFTLY, getPlayerState().volume);
    setVolume(masterVolume);
    // A mix that is started later would bring its own loudness.
    if (recipe) await startSound(() => playRecipe({ ...recipe, masterVolume }, minutesLeft()));
  }
  return ending;
}

/** "Quieter, and off in an hour": a plain phrase is one of the wishes that its message holds. */
function withTheRest(asked: readonly SoundWish[], message: string): readonly SoundWish[] {
  // The whole message replaces the plain phrase in two cases. A stop gives way when the message
  // begins with a timer, since the sound should end later and not now. Otherwise the message must
  // hold several wishes, one of the same kind as the first asked: softer grows into softer plus
  // timer, but a message read as louder plus timer leaves softer alone.
  const all = readSoundWishes(message);
  const isStop = asked[0]?.do === "stop" && all[0]?.do === "timer";
  return isStop || (all.length > 1 && all.some((wish) => wish.do === asked[0]?.do)) ? all : asked;
}

const isForAnother = (wishes: readonly SoundWish[]) => wishes.length === 1 && wishes[0]?.do === "another";

async function changeMix(wishes: readonly SoundWish[]): Promise<ToolAnswer> {
  // A lone wish for another mix gets a card showing the new mix. Together with other wishes it
  // goes through carryOut, which answers in text only. If the start fails, the note becomes the
  // summary and the card does not play by itself.
  if (isForAnother(wishes)) {
    const { recipe, isOn, note } = await playAnother();
    return offerMix(isOn ? `好，换成「${recipe.name}」。${note}` : note, recipe, isOn);
  }
  // The fields are evaluated in order, so carryOut has finished by the time the first chip looks
  // at isMixOn and suits the new state.
  return {
    summary: await carryOut(wishes),
    payload: { kind: "action", action: "sound_adjust" },
    followUpChips: [isMixOn() ? "再小声一点" : "继续播放", "放深层雨夜", "今晚帮我安排"],
  };
}

export const soundPlayTool: AgentTool = {
  id: "sound.play",
  request: {
    labels: ["sound_on", "sound_change", "sound_off"],
    finds: said(
      "白噪音|助眠音|粉噪|棕噪|白噪|底噪|配方|深层雨夜|静音掩蔽|温暖炉边|海岛潮声|雨声",
      `听|放|播|打开|来点|换 … ${NATURE}|${NAMES}|音律|音乐`,
      "放 … 噪|声音",
      "来点 … 浪|火|音|噪",
      "换[成个] … 雨|浪|海|溪|水|瀑布|火|炉|蟋蟀|虫鸣|森林|自然|音|噪",
      "只留 … 噪音",
      "调[大小]音量|(?:声音|音量)调?[小大]一?点|[小大]点声|[小大]声一?点",
      "(?:关[掉闭]?|停)(?:一下)?(?:声音|音乐)|把声音关|停止播放|继续播放|别放了",
      "睡[了啦]|我要睡觉[了啦]|去睡觉了|上床睡觉|睡觉去啦",
    ),
    plainly: whole(
      `(?:播|放(?![不假学心弃松下])|打开(?![窗门])|听(?![到见说起得])|来[点个段]|加点|只留|换一批|换成|换个).*${SOUND}(?:听听|盖一?[下盖]|睡觉)?\\s*[吗吧]?`,
      `(?:把?${SOUND})?换成?${SOUND}`,
      "静音掩蔽",
      "(?:关[掉闭]?|去掉|清空)底噪",
      "调[小大]音量|[小大]点声|[小大]声一?点|把?(?:声音|音量)调?[小大]一?点",
      "(?:关[掉闭]?|暂?停)(?:一下)?(?:声音|音乐|雨声|白噪音)|把声音关[掉了]?吗?|停止播放|继续播放|别放了",
      GOODNIGHT,
    ),
    // The message is passed on only when it differs from the matched text; run falls back to text
    // for it.
    read: (text, message) => (message === text ? {} : { message }),
    inPassing: new RegExp(`^(?:${GOODNIGHT})`),
  },
  wording: "exact",
  keepsChips: true,
  async run({ text = "", message = text, heardAs }, assertActive) {
    const plan = pickSoundsForRequest(text, heardAs);
    switch (plan.mode) {
      case "command":
        // In silence there is no mix to move on from, so a request for another one gets a choice
        // of scenes.
        if (isForAnother(plan.wishes) && isSilent()) return offerChoice(SILENCE);
        assertActive?.();
        // With heardAs given, the plan's wishes are taken as they stand; only otherwise is the
        // full message searched for more.
        return changeMix(heardAs ? plan.wishes : withTheRest(plan.wishes, message));
      case "unclear":
        return {
          summary: isSilent() ? SILENCE : "想怎么改？说「小声点」「换一个」都行，也可以说想听什么。",
          payload: { kind: "action", action: "sound_adjust" },
          followUpChips: ["声音小点", "换个声音", "放雨声"],
        };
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
          `好，为你装载专属混音「${plan.recipe.name}」。已融合自然声与频段掩蔽。${await setManner(message, plan.recipe)}`,
          plan.recipe,
        );
      case "single":
        assertActive?.();
        return offerScene(`好，帮你放上「${plan.scene.name}」。戴耳机更沉。${await setManner(message)}`, plan.scene);
      case "choice":
        return offerChoice(await setManner(message), plan.scenes);
      case "bedtime_oneshot": {
        // The recommendation is awaited before assertActive, so the check comes after the wait and
        // directly before the sound is started. An unknown id falls back to the plan's own recipe.
        const recipe = getRecipeById(await getBestRecommendedRecipeId()) ?? plan.recipe;
        assertActive?.();
        // The mix starts by itself, softly, and ends by itself.
        const masterVolume = Math.min(BEDTIME_VOLUME, isMixOn() ? getPlayerState().volume : 1);
        // The volume is capped at 0.5: a mix already playing at 0.3 keeps 0.3, while from silence
        // it starts at 0.5. If the start fails, the answer is still goodnight, with the reason and
        // a card that does not autoplay.
        const { isOn, note } = await startSound(() => playRecipe({ ...recipe, masterVolume }, BEDTIME_MINUTES));
        if (!isOn) return offerMix(`晚安。${note}`, recipe, false);
        const { id, name } = recipe;
        // Read after the start, so the text names the timer the player really holds. Fading on
        // sleep is mentioned first when available; with no timer either, the user is told that the
        // sound goes on all night.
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
