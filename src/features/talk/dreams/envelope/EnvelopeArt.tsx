/*
 * Draws the pictures around a dream letter as scalable vectors: the closed envelope, the front of
 * the opened one, and a stamp. Both envelope drawings take their gradients from `Shades` under an
 * id made for that one drawing, and the closed one adds the seal and some sparks. Shapes are
 * painted in the order they are written, so what stands later covers what stands earlier. The
 * stamp brings a gradient of its own.
 */
import { useId } from "react";
import Svg, { Circle, Defs, Ellipse, G, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";

const LIGHT = "#D5DFFA";

/**
 * The id goes before each gradient's name, so two drawings on one screen don't take each other's
 * colours. A fill has to use the same id and ending, such as `${id}wax`, or it finds no gradient.
 */
function Shades({ id }: { id: string }) {
  return (
    <Defs>
      <LinearGradient id={`${id}back`} x1="0" y1="0" x2="1" y2="1">
        <Stop offset="0" stopColor="#6A6CA6" />
        <Stop offset="1" stopColor="#2C2E62" />
      </LinearGradient>
      <LinearGradient id={`${id}side`} x1="0" y1="0" x2="1" y2="1">
        <Stop offset="0" stopColor="#8486BE" />
        <Stop offset="1" stopColor="#3F4180" />
      </LinearGradient>
      <LinearGradient id={`${id}flap`} x1="0.1" y1="0" x2="0.8" y2="1">
        <Stop offset="0" stopColor="#A6A7D6" />
        <Stop offset="0.6" stopColor="#7577B2" />
        <Stop offset="1" stopColor="#56588F" />
      </LinearGradient>
      <RadialGradient id={`${id}wax`} cx="0.34" cy="0.28" r="0.85">
        <Stop offset="0" stopColor="#E08A68" />
        <Stop offset="0.45" stopColor="#C45A3A" />
        <Stop offset="1" stopColor="#6E2A2C" />
      </RadialGradient>
      <RadialGradient id={`${id}glow`} cx="0.5" cy="0.5" r="0.5">
        <Stop offset="0" stopColor="#8FB4FF" stopOpacity="0.26" />
        <Stop offset="1" stopColor="#8FB4FF" stopOpacity="0" />
      </RadialGradient>
    </Defs>
  );
}

/**
 * The star reaches from -1 to 1 around its own centre, so `size` is its radius: at x 28 with size
 * 6 it spans 22 to 34.
 */
const Spark = ({ x, y, size }: { x: number; y: number; size: number }) => (
  <Path
    transform={`translate(${x} ${y}) scale(${size})`}
    d="M0-1C.1-.2.2-.1 1 0 .2.1.1.2 0 1-.1.2-.2.1-1 0-.2-.1-.1-.2 0-1Z"
    fill={LIGHT}
    opacity={0.75}
  />
);

/** Pressed by hand, so not quite round; the moon is its seal. */
function Seal({ id }: { id: string }) {
  // Drawn around 0,0 and then moved to 150,116, over the tip of the flap. The outline comes twice
  // and must stay the same in both: first dark and shifted by 3,5 as a shadow, then in wax. On the
  // inner circle the arc above is dark and the one below light, which makes it look pressed in;
  // their ends at 12,12 lie on its radius of 17, as the root of 288 is just under it. The moon is
  // what remains between arcs of radius 10.4 and 8.6.
  return (
    <G transform="translate(150 116)">
      <Path
        d="M2-25C14-27 25-17 26-5 28 4 24 12 20 18 13 26 4 27-5 26-16 26-25 18-26 7-28-3-25-13-18-20-12-25-6-24 2-25Z"
        fill="#12143C"
        opacity={0.4}
        transform="translate(3 5)"
      />
      <Path
        d="M2-25C14-27 25-17 26-5 28 4 24 12 20 18 13 26 4 27-5 26-16 26-25 18-26 7-28-3-25-13-18-20-12-25-6-24 2-25Z"
        fill={`url(#${id}wax)`}
      />
      <Circle r={17} fill="#8E3A30" opacity={0.55} />
      <Path d="M-12-12A17 17 0 0 1 12-12" fill="none" stroke="#5A2026" strokeWidth={1.4} opacity={0.7} />
      <Path d="M12 12A17 17 0 0 1-12 12" fill="none" stroke="#F0A98A" strokeWidth={1.2} opacity={0.65} />
      <Path d="M3-10A10.4 10.4 0 1 0 9 5 8.6 8.6 0 0 1 3-10Z" fill="#E39A78" />
      <Path
        d="M-20-11C-17-17-11-21-5-22"
        fill="none"
        stroke="#F6C4A8"
        strokeWidth={1.6}
        strokeLinecap="round"
        opacity={0.7}
      />
    </G>
  );
}

/** A letter that lies there and waits. */
export function ClosedEnvelope({ width = 260 }: { width?: number }) {
  const id = useId();
  // The height follows from the viewBox of 300 by 220, so the picture keeps its shape: 260 wide
  // gives about 191. The paper and its seal are tilted together by 2.5 degrees around the middle;
  // glow, ground shadow and sparks stay outside that group and level. Within it the order runs
  // from the back over the sides and the lower fold to the flap. The flap's shadow is drawn before
  // it and reaches 8 units deeper, so a dark edge shows beneath.
  return (
    <Svg width={width} height={(width * 220) / 300} viewBox="0 0 300 220" aria-hidden>
      <Shades id={id} />
      <Ellipse cx={150} cy={112} rx={150} ry={108} fill={`url(#${id}glow)`} />
      <Ellipse cx={154} cy={201} rx={112} ry={8} fill="#070919" opacity={0.55} />
      <G transform="rotate(-2.5 150 110)">
        <Rect x={34} y={38} width={232} height={156} rx={12} fill={`url(#${id}back)`} />
        <Path d="M35 48 138 124 35 188Z" fill={`url(#${id}side)`} opacity={0.55} />
        <Path d="M265 48 162 124 265 188Z" fill="#2A2C5E" opacity={0.5} />
        <Path d="M40 191 138 116Q150 107 162 116L260 191Q256 194 252 194H48Q43 194 40 191Z" fill={`url(#${id}side)`} />
        <Path d="M40 191 138 116Q150 107 162 116L260 191" fill="none" stroke={LIGHT} strokeWidth={0.8} opacity={0.35} />
        <Path d="M38 46 138 128Q150 138 162 128L262 46Z" fill="#12143C" opacity={0.35} />
        <Path d="M37 43Q40 38 46 38H254Q260 38 263 43L163 119Q150 130 137 119Z" fill={`url(#${id}flap)`} />
        <Path d="M37 43Q40 38 46 38H254" fill="none" stroke={LIGHT} strokeWidth={1.1} opacity={0.65} />
        <Path d="M263 43 163 119Q150 130 137 119L37 43" fill="none" stroke={LIGHT} strokeWidth={0.9} opacity={0.28} />
        <Seal id={id} />
      </G>
      <Spark x={28} y={36} size={6} />
      <Spark x={276} y={64} size={4} />
      <Spark x={252} y={20} size={5} />
    </Svg>
  );
}

/** The front of the opened envelope; the sheet stands behind it. */
export function EnvelopePocket({ width }: { width: number }) {
  const id = useId();
  // Nothing is painted above the V, whose edge falls from 4 at the sides to about 67 in the
  // middle, so the sheet behind shows through there. The shadow is the same outline moved up by 4,
  // which just keeps it inside the viewBox.
  return (
    <Svg width={width} height={(width * 92) / 300} viewBox="0 0 300 92" aria-hidden>
      <Shades id={id} />
      <Path
        d="M0 4 126 62Q150 72 174 62L300 4V80Q300 92 288 92H12Q0 92 0 80Z"
        fill="#12143C"
        opacity={0.35}
        transform="translate(0 -4)"
      />
      <Path d="M0 4 126 62Q150 72 174 62L300 4V80Q300 92 288 92H12Q0 92 0 80Z" fill={`url(#${id}side)`} />
      <Path d="M4 89 136 71Q150 68 164 71L296 89Q292 92 288 92H12Q8 92 4 89Z" fill="#7375B2" opacity={0.5} />
      <Path d="M0 4 126 62Q150 72 174 62L300 4" fill="none" stroke={LIGHT} strokeWidth={1} opacity={0.5} />
    </Svg>
  );
}

/** A night of her journey, with the perforation of a stamp. */
export function Stamp({ size = 52 }: { size?: number }) {
  const id = useId();
  // Dashes of length 0 with round caps become dots 3.4 wide, one for each 6 units; without the
  // round caps nothing would show. The frame of 48 by 60 has an outline of 216, which makes 36
  // dots, with one on each corner. Change the size of the frame only in steps of 6, or the row no
  // longer closes evenly. The hills run down to 57, the foot of the inner picture.
  return (
    <Svg width={size} height={(size * 64) / 52} viewBox="0 0 52 64" aria-hidden>
      <Defs>
        <LinearGradient id={`${id}sky`} x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0" stopColor="#151D42" />
          <Stop offset="0.7" stopColor="#2C3A72" />
          <Stop offset="1" stopColor="#5566A4" />
        </LinearGradient>
      </Defs>
      <Rect x={2} y={2} width={48} height={60} fill="#A3A0C6" />
      <Rect
        x={2}
        y={2}
        width={48}
        height={60}
        fill="none"
        stroke="#2D2F56"
        strokeWidth={3.4}
        strokeDasharray="0 6"
        strokeLinecap="round"
      />
      <Rect x={7} y={7} width={38} height={50} fill={`url(#${id}sky)`} />
      <Path d="M32 13A8 8 0 1 0 38 24 6.8 6.8 0 0 1 32 13Z" fill="#C9D3F6" />
      <Circle cx={14} cy={16} r={0.9} fill={LIGHT} />
      <Circle cx={20} cy={27} r={0.7} fill={LIGHT} opacity={0.7} />
      <Path d="M7 46Q16 36 25 42T45 38V57H7Z" fill="#1D2450" />
      <Path d="M7 51Q20 45 30 50T45 48V57H7Z" fill="#12143C" />
      <Path d="M27 47V43L30.5 40 34 43V47Z" fill="#0E1130" />
      <Rect x={29.4} y={43.2} width={2.2} height={2.6} fill="#F3AE62" />
    </Svg>
  );
}
