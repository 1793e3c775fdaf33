import type { IconComponent } from "./drawing";
import { IconStar } from "./IconStar";
import { OutlineBottleIcon } from "./OutlineBottleIcon";
import { SolidIcons } from "./solidIcons";

export const ICON_ALIASES: Readonly<Record<string, string>> = {
  close: "x",
  back: "chevronLeft",
  mic: "sound",
  voice: "sound",
  chat: "comment",
  cart: "shopping_cart",
};

export const IconMap: Readonly<Record<string, IconComponent>> = { ...SolidIcons, dream_bottle: OutlineBottleIcon };

const own = <T>(table: Readonly<Record<string, T>>, name: string) =>
  Object.hasOwn(table, name) ? table[name] : undefined;

export const resolveIconName = (name: string): string => own(ICON_ALIASES, name) ?? name;

/** The icon of a name, which may come from data; an unknown name gives a star, never nothing. */
export const getIcon = (name = ""): IconComponent => own(IconMap, resolveIconName(name)) ?? IconStar;
