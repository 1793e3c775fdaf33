import type { KitIcon } from "../h5";
import {
  AudioLines,
  BookOpen,
  Compass,
  MessageCircle,
  RefreshCw,
  Settings,
  Star,
  StickyNote,
  UserRound,
  X,
} from "../lineIcons";
import { getIcon, resolveIconName } from "./getIcon";

const LINES: Readonly<Record<string, KitIcon>> = {
  comment: MessageCircle,
  dream_recorder: BookOpen,
  moments: Compass,
  note: StickyNote,
  refresh: RefreshCw,
  settings: Settings,
  sleep_sound: AudioLines,
  star: Star,
  user: UserRound,
  x: X,
};

/** For what stands beside a title or in a menu: fine lines, as all over the app, where the name has them. */
export const getLineIcon = (name: string): KitIcon => LINES[resolveIconName(name)] ?? getIcon(name);
