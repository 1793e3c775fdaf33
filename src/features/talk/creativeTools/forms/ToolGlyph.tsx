import { Colors } from "@/ui";
import * as lineIcons from "@/ui/lineIcons";
import type { Glyph } from "../toolTypes";

/** A tool, or a choice that it offers, by the name of its icon. */
export function ToolGlyph({ glyph, size }: { glyph: Glyph; size: number }) {
  // biome-ignore lint/performance/noDynamicNamespaceImportAccess: the set holds nothing but the icons in use
  const Glyph = lineIcons[glyph];
  return <Glyph size={size} strokeWidth={1.7} color={Colors.brand.primaryLight} />;
}
