/*
 * Tells a bedtime tale scene by scene for a role out of a table. The run has scene 0 told by the
 * generator, while goOn takes the later scenes straight from the table. What links them is the
 * state of the next step, which holds the role's id and the scene just shown.
 */
import { asNumber, asText } from "@/core/read";
import { generateRolePlayScene } from "@/features/mind/ai/creativeTexts";
import type { CreativeTool, Glyph, ToolResult } from "../toolTypes";
import { roleData, type SleepRole } from "./roleData";

const GLYPHS: Readonly<Record<string, Glyph>> = {
  space: "Rocket",
  diver: "Waves",
  forest: "Trees",
  scholar: "ScrollText",
  courier: "Package",
  pirate: "Compass",
  cloud: "Cloud",
  museum: "Landmark",
};

/**
 * The key is the role's own id, but findRole looks up by the table's key, so the two must agree.
 */
const options = () => Object.values(roleData).map(({ id, name }) => ({ key: id, label: name, glyph: GLYPHS[id] }));

/** Undefined for a role that the user made up. */
const findRole = (id = ""): SleepRole | undefined => (Object.hasOwn(roleData, id) ? roleData[id] : undefined);

/** The last scene has no way on. */
const atScene = ({ id, scenes }: SleepRole, scene: number, text: string): ToolResult => ({
  text,
  next: scene + 1 < scenes.length ? { label: "下一幕", state: { role: id, scene } } : undefined,
});

export const rolePlay: CreativeTool = {
  id: "role_play",
  name: "睡眠角色扮演",
  shortName: "角色扮演",
  desc: "带上一个身份入睡，明早换个人醒来",
  triggers: ["角色扮演", "睡眠角色", "扮演", "入戏", "换个身份睡觉", "睡眠角色扮演"],
  guides: [
    "🎭 今晚想成为谁？空间站值班员/深海潜水员/森林守护者/古代书生/未来快递员/海盗船长/云朵收集者/博物馆守夜人，或自己编一个",
    "换个身份躺下，白天的事今晚就不归你管了。",
  ],
  tier: "creative",
  glyph: "Drama",
  form: {
    submit: "开始入戏",
    // Long tales, which run only for who wants one.
    get options() {
      return options();
    },
    ownChoice: "或自定义角色名...",
  },
  async run({ choice = "space" }) {
    const role = findRole(choice);
    // A role without an entry has no scenes, so it gets one line and no next step.
    if (!role) return { text: "角色已就位，今晚你将入戏…" };
    const { name, identity, scenes } = role;
    const { text } = await generateRolePlayScene(name, identity, 0, [name, identity, scenes[0]].join("\n\n"));
    return atScene(role, 0, text);
  },
  goOn(state) {
    const role = findRole(asText(state.role));
    // The state names the scene already shown: 0 leads to scene 1.
    const scene = (asNumber(state.scene) ?? 0) + 1;
    const text = role?.scenes[scene];
    // Null for an unknown role or past the end, such as index 3 of three scenes.
    return role && text !== undefined ? atScene(role, scene, text) : null;
  },
};
