/*
 * Gathers the drawings of ten art tables into one map of components, made once when the module
 * loads.
 */
import { devices } from "./art/devices";
import { glyphs } from "./art/glyphs";
import { night } from "./art/night";
import { phases } from "./art/phases";
import { rewards } from "./art/rewards";
import { roles } from "./art/roles";
import { sections } from "./art/sections";
import { social } from "./art/social";
import { sounds } from "./art/sounds";
import { tools } from "./art/tools";
import type { IconComponent } from "./drawing";
import { createSolidIcon, defineIcon } from "./SolidIcon";

/**
 * Order matters if two tables share a name: the later table replaces the earlier one's icon.
 */
const art = [sections, tools, roles, phases, night, devices, sounds, social, rewards, glyphs];
const icons: Record<string, IconComponent> = {};
for (const [name, drawing] of art.flatMap(Object.entries)) icons[name] = createSolidIcon(defineIcon(drawing));
// The same component under a second name, so that reading the map directly finds mic without the
// aliases.
if (icons.sound) icons.mic = icons.sound;

/** The app's own icons by name. */
export const SolidIcons: Readonly<Record<string, IconComponent>> = icons;
