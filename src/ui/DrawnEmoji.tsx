import type { KitIcon } from "./h5";
import {
  BedDouble,
  BookOpen,
  Brain,
  Coffee,
  EyeClosed,
  Flower2,
  HandHeart,
  Heart,
  Lamp,
  Leaf,
  Moon,
  SoapDispenserDroplet,
  Sprout,
  Stethoscope,
  VolumeX,
  Wind,
} from "./lineIcons";
import { PictureText } from "./PictureText";
import { Colors } from "./theme";

const DRAWINGS: Readonly<Record<string, KitIcon>> = {
  "🌙": Moon,
  "😴": EyeClosed,
  "🛏": BedDouble,
  "🪻": Flower2,
  "🏮": Lamp,
  "🌿": Leaf,
  "🔇": VolumeX,
  "🧴": SoapDispenserDroplet,
  "☕": Coffee,
  "🧸": HandHeart,
  "👩‍⚕": Stethoscope,
  "🧠": Brain,
  "🧘": Flower2,
  "🫁": Wind,
  "💜": Heart,
  "📖": BookOpen,
  "🌱": Sprout,
};
/** Some data end an emoji with the sign that asks for its colours, some don't. */
const COLOURED = "\uFE0F";

/** Two points, on the icons' grid of 24: a large drawing has no thicker lines. */
const LINE = 48;

interface Props {
  emoji: string;
  size: number;
  color?: string;
}

/** What data name by an emoji, drawn like all other icons; one that has no drawing stands as it is. */
export function DrawnEmoji({ emoji, size, color = Colors.brand.icon.lavender }: Props) {
  const Icon = DRAWINGS[emoji.replace(COLOURED, "")];
  if (Icon) return <Icon size={size} color={color} strokeWidth={Math.min(1.7, LINE / size)} />;
  return <PictureText style={{ fontSize: size, lineHeight: size * 1.3 }}>{emoji}</PictureText>;
}
