import { Colors } from "@/ui";
import * as lineIcons from "@/ui/lineIcons";
import type { CreativeTool } from "../toolTypes";

/** How a tool is shown where it can be picked. */
export function ToolGlyph({ tool, size }: { tool: CreativeTool; size: number }) {
  // biome-ignore lint/performance/noDynamicNamespaceImportAccess: the set holds nothing but the icons in use
  const Glyph = lineIcons[tool.glyph];
  return <Glyph size={size} strokeWidth={1.7} color={Colors.brand.primaryLight} />;
}
