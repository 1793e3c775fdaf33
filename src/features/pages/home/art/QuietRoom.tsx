/*
 * Lays a wall with a soft light behind a card and, if asked, a window on top of it. The wall
 * stretches with the card and is cropped from the left and the bottom, so its light stays in the
 * upper right corner. The window is a separate drawing of fixed size in that same corner, which is
 * why the two stay together without sharing a scale.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";

/** The window is as large on every card, or it would grow down into the texts. */
const Window = () => (
  <Svg width={54} height={60} viewBox="311 10 54 60">
    <Defs>
      <LinearGradient id="home-room-sky" x1="0" y1="0" x2="0" y2="1">
        <Stop offset={0} stopColor="#39457F" />
        <Stop offset={1} stopColor="#6D6BA8" />
      </LinearGradient>
    </Defs>
    <Path d="M316 66V34Q316 12 338 12T360 34V66Z" fill="url(#home-room-sky)" />
    <Circle cx={348} cy={30} r={4.5} fill="#DCE2FA" opacity={0.8} />
    <Path d="M338 12V66M316 42H360" stroke="#20224A" strokeWidth={2} />
    <Path d="M313 68H363" stroke="#3A3C70" strokeWidth={3} strokeLinecap="round" />
  </Svg>
);

/** A window in a dark room: it stands beside the title, whose place it leaves to large print. */
export const QuietRoom = ({ hasWindow }: { hasWindow: boolean }) => (
  <>
    <Svg width="100%" height="100%" viewBox="0 0 390 220" preserveAspectRatio="xMaxYMin slice">
      <Defs>
        <LinearGradient id="home-room-wall" x1="0" y1="0" x2="1" y2="0.6">
          <Stop offset={0} stopColor="#171A30" />
          <Stop offset={1} stopColor="#2A2A55" />
        </LinearGradient>
        <RadialGradient id="home-room-light" cx="50%" cy="50%" r="50%">
          <Stop offset={0} stopColor="#9A8FE0" stopOpacity={0.3} />
          <Stop offset={1} stopColor="#9A8FE0" stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Rect width={390} height={220} fill="url(#home-room-wall)" />
      <Circle cx={338} cy={36} r={110} fill="url(#home-room-light)" />
      <Path d="M0 176Q110 146 220 160T390 140V220H0Z" fill="#1A1D3B" />
    </Svg>
    {hasWindow ? (
      <View style={styles.window}>
        <Window />
      </View>
    ) : null}
  </>
);

/**
 * On a card 390 wide the window's centre lies at 390 - 20 - 27 = 343 across and 8 + 30 = 38 down,
 * close to the light at 338, 36. Move both together.
 */
const styles = StyleSheet.create({ window: { position: "absolute", top: 8, right: 20 } });
