import { expect, it } from "vitest";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import { holdsSound } from "./sceneSounds";
import { soundsNamedIn } from "./soundNames";
import { planAsked } from "./soundRequest";
import type { SoundWish } from "./soundWish";

const tell = (wish: SoundWish) => ("sound" in wish && wish.sound ? `${wish.do} ${wish.sound.sceneId}` : wish.do);

function read(text: string): string {
  const plan = planAsked(text);
  if (plan.mode === "command") return plan.wishes.map(tell).join(" + ");
  if (plan.mode === "choice") return `choice of ${new Set(plan.scenes).size}`;
  return plan.mode === "single" ? `scene ${plan.scene.id}` : `${plan.mode} ${plan.recipe.id}`;
}

it.each([
  ["加点粉噪", "add noise_pink"],
  ["来点棕噪", "add noise_brown"],
  ["不要噪音了", "remove noise_pink"],
  ["关掉噪音", "remove noise_pink"],
  ["关掉白噪音", "stop"],
  ["只留底噪", "only noise_pink"],
  ["声音太大了", "softer"],
  ["小声一点", "softer"],
  ["听不清", "louder"],
  ["声音大一点", "louder"],
  ["关掉声音", "stop"],
  ["放深层雨夜，声音小点", "recipe deep_rain_night"],
  ["放深层雨夜", "recipe deep_rain_night"],
  ["海边", "recipe ocean_breeze"],
  ["放雨声", "scene rain_terrace"],
  ["听会儿雨", "scene rain_terrace"],
  ["把海浪换成雨声", "scene rain_terrace"],
  ["来点车窗雨", "scene rain_window"],
  ["听听自然", "scene forest"],
  ["夜鸣", "scene crickets"],
  ["换一批助眠音", "choice of 5"],
  ["帮我开个落雨声 细声啲 唔好有雷", "scene rain_terrace"],
  ["海浪声音覅放，我听了一世了，放个山里鸟叫的", "scene countryside"],
])("%s: %s", (text, expected) => {
  expect(read(text)).toBe(expected);
});

it("lets the sound that is picked from a list end when he wants it to", () => {
  expect(planAsked("来点声音", "来点声音，半小时").manner).toEqual([{ do: "timer", minutes: 30 }]);
});

it("knows every scene by its name, and what is heard in it", () => {
  for (const { id, name } of soundScenes) {
    const [sound] = soundsNamedIn(name);
    expect([name, sound?.sceneId, holdsSound(id, sound?.heard ?? null)]).toEqual([name, id, true]);
  }
});

it.each(["随便放点什么，海浪不要", "放啲声嚟听下啦 乜都得 唔好海浪"])(
  "never plays what is named and not wanted: %s",
  (text) => {
    const plans = Array.from({ length: 40 }, () => planAsked(text));
    const scenes = plans.flatMap((plan) =>
      plan.mode === "choice" ? plan.scenes : plan.mode === "single" ? [plan.scene] : [],
    );
    expect([scenes.length >= plans.length, scenes.some(({ id }) => id === "ocean")]).toEqual([true, false]);
  },
);
