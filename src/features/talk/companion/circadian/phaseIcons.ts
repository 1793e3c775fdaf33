/*
 * Gives each phase its icon; the Record type makes a phase without one a compile error.
 */
import type { ComponentType } from "react";
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { BedDouble, CloudMoon, Coffee, Eye, Shield, Sparkles, Sunrise } from "@/ui/lineIcons";

export const PHASE_ICONS: Record<CircadianPhase, ComponentType<{ size?: number; color?: string }>> = {
  dreaming: Sunrise,
  off_duty: BedDouble,
  light_sleep: CloudMoon,
  rising: Coffee,
  active: Sparkles,
  guarding: Shield,
  standing_watch: Eye,
};
