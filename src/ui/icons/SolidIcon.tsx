/*
 * Turns a drawing into an icon component in two steps: defineIcon brings both forms of a drawing
 * to one list of shapes, and createSolidIcon binds that list to a component. On each render
 * SolidIcon paints the shapes in list order and the dot last, asking toneColor for each fill.
 */
import Svg, { Circle, Path } from "react-native-svg";
import { Colors } from "../theme";
import type { Drawing, IconComponent, IconDefinition, IconProps, Tone } from "./drawing";

const LIT = { primary: Colors.brand.icon.lavender, secondary: Colors.brand.icon.cream };
/**
 * The suffix 99 is an alpha of 153/255, or 60%. It works only while the muted colour is written as
 * six hex digits: #939CB2 becomes #939CB299.
 */
const QUIET = { primary: Colors.text.secondary, secondary: `${Colors.text.muted}99` };

function toneColor(tone: Tone, { active, color }: IconProps): string {
  if (tone === "accent") return Colors.brand.icon.accent;
  // Active beats a given color, and `||` rather than `??` lets an empty string fall back to the
  // quiet tone.
  return active ? LIT[tone] : color || QUIET[tone];
}

export function SolidIcon({ def: { shapes, dot }, props }: { def: IconDefinition; props: IconProps }) {
  const { size = 24 } = props;
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      {shapes.map(({ d, tone = "primary", fillRule }) => (
        <Path key={d + tone} d={d} fill={toneColor(tone, props)} fillRule={fillRule} />
      ))}
      {dot ? <Circle cx={dot.cx} cy={dot.cy} r={dot.r} fill={toneColor(dot.tone ?? "accent", props)} /> : null}
    </Svg>
  );
}

/**
 * Call it at module level: called during a render, it would give a new component type each time,
 * and React would mount the icon anew.
 */
export function createSolidIcon(def: IconDefinition, displayName = "SolidIcon"): IconComponent {
  // biome-ignore lint/correctness/noComponentHookFactories: each icon is made once, when its drawing is read
  const Icon = (props: IconProps) => <SolidIcon def={def} props={props} />;
  Icon.displayName = displayName;
  return Icon;
}

/** One path: with more than one contour, the inner ones are holes. */
const mono = (d: string): IconDefinition => ({
  shapes: [d.indexOf("M", 1) > 0 ? { d, fillRule: "evenodd" } : { d }],
});

export function defineIcon(drawing: Drawing): IconDefinition {
  if (typeof drawing === "string") return mono(drawing);
  const { primary, secondary, dot } = drawing;
  // Secondary shapes follow the primary ones because SVG paints later shapes on top.
  return {
    shapes: [...primary.map((d) => ({ d })), ...secondary.map((d) => ({ d, tone: "secondary" as const }))],
    ...(dot && { dot }),
  };
}
