/*
 * Draws a fixed vector picture of a crescent, three stars, a pillow and a tilted phone, without
 * props or state. Later shapes paint over earlier ones, so the order of the elements is their
 * depth: the sheet and the shadow come before the pillow, and the phone comes last. The size and
 * the view box are both 208 by 128, so one unit in a path is one layout point. The whole is hidden
 * from screen readers.
 */
import { View } from "react-native";
import Svg, { Circle, Defs, Ellipse, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";
import { Colors } from "@/ui";

/**
 * Read once when the module loads, so the drawing uses the same three colours in every render.
 */
const { deep, lavender, cream } = Colors.brand.icon;

/** A pillow in the moonlight, the phone face down beside it. */
export const BedsideArt = () => (
  <View aria-hidden>
    <Svg width={208} height={128} viewBox="0 0 208 128">
      <Defs>
        <LinearGradient id="pillow" x1="0" y1="0" x2="0.3" y2="1">
          <Stop offset={0} stopColor={lavender} />
          <Stop offset={1} stopColor={deep} />
        </LinearGradient>
        <RadialGradient id="sheet" cx="0.5" cy="0" rx="0.5" ry="1">
          <Stop offset={0} stopColor={Colors.bg.card3} />
          <Stop offset={1} stopColor={Colors.bg.card3} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Path d="M158 14a20 20 0 1 0 22 27 16 16 0 0 1-22-27Z" fill={cream} opacity={0.85} />
      <Circle cx={120} cy={22} r={1.6} fill={cream} opacity={0.6} />
      <Circle cx={52} cy={14} r={1.2} fill={cream} opacity={0.5} />
      <Circle cx={88} cy={34} r={1} fill={cream} opacity={0.4} />
      <Path d="M0 92H208V128H0Z" fill="url(#sheet)" />
      <Ellipse cx={82} cy={101} rx={62} ry={7} fill={Colors.bg.deep} opacity={0.5} />
      <Path
        d="M24 62Q18 54 28 54Q80 44 132 54Q143 54 137 63Q132 78 138 92Q143 102 132 101Q80 108 30 101Q18 102 24 92Q30 77 24 62Z"
        fill="url(#pillow)"
      />
      <Path d="M48 70Q80 84 112 69" stroke={deep} strokeWidth={2} strokeLinecap="round" fill="none" opacity={0.55} />
      <Rect x={152} y={84} width={36} height={19} rx={5} fill={Colors.bg.card2} transform="rotate(8 170 94)" />
      <Rect
        x={152}
        y={84}
        width={36}
        height={19}
        rx={5}
        fill="none"
        stroke={lavender}
        strokeOpacity={0.5}
        transform="rotate(8 170 94)"
      />
      <Circle cx={159} cy={88} r={2.4} fill={lavender} opacity={0.7} />
    </Svg>
  </View>
);
