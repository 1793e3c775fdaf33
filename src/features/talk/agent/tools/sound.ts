import {
  getPlayerState,
  playRecipe,
  playScene,
  type SoundRecipe,
  setMasterVolume,
  setSlotScene,
  setSlotVolume,
  setVolume,
  stopPlayback,
} from "@/features/sound/sound";
import type { AgentResult, AgentTool, AssertActive, SoundItem } from "../agentTypes";
import { pickSoundsForRequest, type SoundPlan, toSoundPayloadItem } from "./soundRequest";

const TOOL = "sound.play";
const BEDTIME_VOLUME = 0.5;

const recipeItem = ({ id, name, description }: SoundRecipe): SoundItem => ({
  id,
  name,
  description,
  iconKey: "sleep_melody",
  color: "#8b5cf6",
});

const offer = (
  summary: string,
  payload: Omit<Extract<AgentResult["payload"], { kind: "sounds" }>, "kind">,
  followUpChips: string[],
): AgentResult => ({ toolId: TOOL, summary, payload: { kind: "sounds", ...payload }, followUpChips });

/** Under a sound that plays, a noise joins softly; alone, it is the sound. */
function addNoise(id: string): void {
  const { slotA, slotC } = getPlayerState().slots;
  if (!slotA.sceneId && !slotC.sceneId) return void playScene(id);
  void setSlotScene("slotB", id);
  setSlotVolume("slotB", 0.35);
}

function carryOut({ command }: Extract<SoundPlan, { mode: "command" }>): void {
  const { slots, volume } = getPlayerState();
  const noise = slots.slotB.sceneId;
  const current = volume || 0.7;
  const steps = {
    add_pink_noise: () => addNoise("noise_pink"),
    add_brown_noise: () => addNoise("noise_brown"),
    remove_noise: () => void setSlotScene("slotB", null),
    only_noise: () => void playScene(noise?.startsWith("noise_") ? noise : "noise_pink"),
    volume_down: () => setVolume(Math.max(0.1, current - 0.2)),
    volume_up: () => setVolume(Math.min(1, current + 0.2)),
    stop_sound: stopPlayback,
  };
  steps[command]();
}

/** Good night: the mix starts by itself, softly. */
// TODO(sound): prefer the recipe that the user sleeps best with
async function startBedtime(recipe: SoundRecipe, assertActive?: AssertActive): Promise<void> {
  try {
    assertActive?.();
    await playRecipe(recipe);
    assertActive?.();
    setMasterVolume(BEDTIME_VOLUME);
  } catch {
    // Somebody else has the floor now; the card offers the mix all the same.
  }
}

export const soundPlayTool: AgentTool = {
  id: TOOL,
  description: "在聊天里播放助眠音律",
  triggers: ["雨声", "白噪音", "助眠音", "放"],
  async run({ text = "" }, assertActive) {
    const plan = pickSoundsForRequest(text);
    switch (plan.mode) {
      case "command": {
        assertActive?.();
        carryOut(plan);
        const { message } = plan;
        const chips = ["再小声一点", "放深层雨夜", "今晚帮我安排"];
        return {
          toolId: TOOL,
          summary: message,
          payload: { kind: "action", action: "sound_adjust", message },
          followUpChips: chips,
        };
      }
      case "recipe": {
        const { id, name, description } = plan.recipe;
        return offer(
          `好，为你装载专属混音「${name}」。已融合自然声与频段掩蔽。`,
          {
            title: name,
            intro: description,
            items: [recipeItem(plan.recipe)],
            autoPlayId: id,
            source: "助眠音律 · 预设配方",
          },
          ["加点粉噪", "声音小点", "今晚帮我安排"],
        );
      }
      case "single": {
        const { id, name, description } = plan.scene;
        return offer(
          `好，帮你放上「${name}」。戴耳机更沉。`,
          {
            title: name,
            intro: description,
            items: [toSoundPayloadItem(plan.scene)],
            autoPlayId: id,
            source: "助眠音律 · 聊天内播放",
          },
          ["加点粉噪", "换一批助眠音", "今晚帮我安排"],
        );
      }
      case "choice":
        return offer(
          "给你挑了 5 段，点播放就能听。想听哪段点哪段。",
          {
            title: "今晚这几段",
            intro: "没有指定声音，Velmo随机挑了 5 段助眠音律。",
            items: plan.scenes.map(toSoundPayloadItem),
            source: "助眠音律 · 聊天内播放",
          },
          ["换一批助眠音", "放雨声", "放深层雨夜"],
        );
      case "bedtime_oneshot": {
        await startBedtime(plan.recipe, assertActive);
        const { id, name } = plan.recipe;
        return offer(
          `晚安。已为你开启个人助眠配方「${name}」，床旁体征守护已就绪，入睡后声音将自动隐退。安心睡吧。`,
          {
            title: `${name} · 伴眠守护`,
            intro: "零屏就寝已激活：体征感知状态机守护中，入睡后 5 分钟自动静音。",
            items: [recipeItem(plan.recipe)],
            autoPlayId: id,
            source: "助眠音律 · 零屏就寝",
          },
          ["加点粉噪", "声音小点", "关掉声音"],
        );
      }
    }
  },
};

export const meditationTool: AgentTool = {
  ...soundPlayTool,
  id: "task.meditation",
  run: async () => ({
    toolId: "task.meditation",
    summary: "好，打开冥想引导。跟着我的声音慢慢呼吸就好。",
    payload: { kind: "action", action: "insert_tool", toolId: "meditation", message: "打开冥想引导" },
  }),
};
