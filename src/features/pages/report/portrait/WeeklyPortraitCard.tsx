/*
 * Shows the week's portrait within the report: its verse and figures, the radar, the nights, the
 * keywords and one observation. The texts come ready in the portrait, while the radar's values are
 * passed beside it. The card ends either with the number of nights still to go or with the ways to
 * share.
 */
import { View } from "react-native";
import { isWeChatSupported } from "@/platform/weChat";
import { AppText, H5SectionHeader, H5Surface } from "@/ui";
import { cardStyles as styles } from "../cards/cardStyles";
import { Stats } from "../cards/Stats";
import { WeekCells } from "../cards/WeekCells";
import { PortraitShare } from "./PortraitShare";
import { portraitStats } from "./portraitStats";
import { SleepRadarChart } from "./SleepRadarChart";
import type { WeeklyPortrait } from "./weeklyPortrait";

/**
 * The chart draws points only for a list as long as its labels, so any other length gets a
 * sentence here and not an empty grid.
 */
const AXES = 6;

/** The week as a portrait. */
export function WeeklyPortraitCard({
  portrait,
  radarValues,
}: {
  portrait: WeeklyPortrait;
  radarValues: readonly (number | null)[];
}) {
  const { title, verse, timeline, keywords, narrative, unlockLevel, nightCount } = portrait;
  // Pictures are promised only where WeChat is supported, the same condition under which
  // PortraitShare offers them.
  const prize = isWeChatSupported() ? "完整合订本与图片分享" : "完整合订本";
  // While the level is "building", the last line counts down to five nights: after 3 it asks for 2
  // more. At other levels the buttons for sharing take its place.
  return (
    <View>
      <H5SectionHeader title={title} />
      <H5Surface style={styles.card}>
        <AppText style={styles.quiet}>{verse}</AppText>
        <Stats stats={portraitStats(portrait)} />
        {radarValues.length === AXES ? (
          <View style={{ alignItems: "center" }}>
            <SleepRadarChart values={radarValues} centerLabel="六维" />
          </View>
        ) : (
          <AppText style={[styles.note, { textAlign: "center" }]}>有睡眠分期的夜晚，这里会显示六维雷达画像</AppText>
        )}
        <WeekCells cells={timeline} />
        <View style={styles.chips}>
          {keywords.map((word) => (
            <AppText key={word} style={styles.chip}>
              {word}
            </AppText>
          ))}
        </View>
        <AppText style={styles.quiet}>{narrative.keyObservation}</AppText>
        {unlockLevel === "building" ? (
          <AppText style={styles.note}>{`再记 ${5 - nightCount} 晚解锁${prize}`}</AppText>
        ) : (
          <PortraitShare portrait={portrait} />
        )}
      </H5Surface>
    </View>
  );
}
