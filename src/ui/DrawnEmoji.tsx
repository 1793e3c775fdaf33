import type { KitIcon } from "./h5";
import { AmazedFace, PuzzledFace, UneasyFace } from "./icons/moodFaces";
import {
  AlarmClock,
  BedDouble,
  BookOpen,
  Brain,
  Cloud,
  CloudLightning,
  CloudMoon,
  CloudRain,
  CloudSun,
  Coffee,
  Drama,
  EyeClosed,
  Flower2,
  Frown,
  Heart,
  Lamp,
  Laugh,
  Leaf,
  Mail,
  MessageCircle,
  Moon,
  MoonStar,
  Music2,
  NotebookPen,
  Palette,
  Panda,
  RefreshCw,
  Smile,
  SoapDispenserDroplet,
  Sparkles,
  Sprout,
  Star,
  Stethoscope,
  StickyNote,
  Sunrise,
  Trees,
  TrendingUp,
  Umbrella,
  UserRound,
  VolumeX,
  Waves,
  Wind,
} from "./lineIcons";
import { PictureText } from "./PictureText";
import { Colors } from "./theme";

const DRAWINGS: Readonly<Record<string, KitIcon>> = {
  "🌙": Moon,
  "✨": Sparkles,
  "⏰": AlarmClock,
  "🫳": MoonStar,
  "🌫": Cloud,
  "💤": Moon,
  "💫": Sparkles,
  "🌌": MoonStar,
  "🔮": Sparkles,
  "💭": MessageCircle,
  "🕯": Lamp,
  "🍃": Leaf,
  "🌲": Trees,
  "🌅": Sunrise,
  "🎵": Music2,
  "🎼": Music2,
  "🎨": Palette,
  "🎭": Drama,
  "✉": Mail,
  "📚": BookOpen,
  "📝": NotebookPen,
  "📜": StickyNote,
  "🩺": Stethoscope,
  "🍵": Coffee,
  "🛌": BedDouble,
  "🔄": RefreshCw,
  "📈": TrendingUp,
  "🌟": Star,
  "😴": EyeClosed,
  "🛏": BedDouble,
  "🪻": Flower2,
  "🏮": Lamp,
  "🌿": Leaf,
  "🔇": VolumeX,
  "🧴": SoapDispenserDroplet,
  "☕": Coffee,
  "🧸": Panda,
  "👩‍⚕": Stethoscope,
  "🧠": Brain,
  "🧘": UserRound,
  "🫁": Wind,
  "💜": Heart,
  "📖": BookOpen,
  "🌱": Sprout,
  "🌊": Waves,
  "⛅": CloudMoon,
  "🌤": CloudSun,
  "🏖": Umbrella,
  "🌧": CloudRain,
  "⛈": CloudLightning,
  "😊": Laugh,
  "😌": Smile,
  "😰": UneasyFace,
  "🤔": PuzzledFace,
  "😲": AmazedFace,
  "😢": Frown,
};
/** Some data end an emoji with the sign that asks for its colours, some don't. */
const COLOURED = "\uFE0F";

/** Two points, on the icons' grid of 24: a large drawing has no thicker lines. */
const LINE = 48;

/** The drawing of an emoji, where an icon is asked for by its component. */
export const drawingOf = (emoji: string): KitIcon | undefined => DRAWINGS[emoji.replace(COLOURED, "")];

interface Props {
  emoji: string;
  size: number;
  color?: string;
}

/** What data name by an emoji, drawn like all other icons; one that has no drawing stands as it is. */
export function DrawnEmoji({ emoji, size, color = Colors.brand.icon.lavender }: Props) {
  const Icon = drawingOf(emoji);
  if (Icon) return <Icon size={size} color={color} strokeWidth={Math.min(1.7, LINE / size)} />;
  return <PictureText style={{ fontSize: size, lineHeight: size * 1.3 }}>{emoji}</PictureText>;
}
