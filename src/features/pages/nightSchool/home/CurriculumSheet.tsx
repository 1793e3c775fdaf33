/*
 * Draws the season's lessons as rows on a vertical thread, marked as done, tonight's or still to
 * come. The chapter alone picks tonight's episode, and its place in the list decides the state of
 * every row; the concern shapes the lessons' texts. Lab mode adds a notice and a mark but leaves
 * the lessons as they are.
 */
import { StyleSheet, View } from "react-native";
import {
  lessonBody,
  listCurriculumForSheet,
  resolveSeasonEpisode,
  seasonLabel,
} from "@/features/play/nightSchool/lessons/curriculum";
import { episodeDisplayLabel } from "@/features/play/nightSchool/store/state";
import type { MainConcern } from "@/features/user/profile/types";
import { AppSheet, AppText, Colors, h5Styles, Spacing, Typography } from "@/ui";

interface Props {
  visible: boolean;
  /** How many of the last seven nights are recorded; it picks the episode. */
  chapter: number;
  concern?: MainConcern | undefined;
  isLab: boolean;
  onClose: () => void;
}

/** The season's lessons on one thread, with tonight's and those that are done. */
export function NightSchoolCurriculumSheet({ visible, chapter, concern, isLab, onClose }: Props) {
  const tonight = resolveSeasonEpisode(chapter);
  const lessons = listCurriculumForSheet(chapter, concern);
  // Worked out for all lessons before drawing, because each row compares its text with tonight's,
  // which may come further down.
  const bodies = lessons.map(({ template }) => lessonBody(template, concern));
  // This is -1 if tonight's episode isn't in the list; then no row is marked as tonight's or done,
  // and every text is shown.
  const place = lessons.findIndex(({ template }) => template.episodeIndex === tonight.episode);
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="本周课表"
      subtitle={`${seasonLabel(tonight.season)} · 与睡眠连载同步 · 主持人Velmo`}
    >
      {isLab ? (
        <AppText style={styles.body}>今晚为实验课模式：课表主题不变，内容由Velmo按你的睡眠数据生成今晚实验。</AppText>
      ) : null}
      {lessons.map(({ template, season }, index) => {
        const { episodeIndex, headline } = template;
        const isTonight = index === place;
        // With tonight's lesson at place 2, rows 0 and 1 are done, and those from 3 on carry no
        // mark.
        const isDone = index < place;
        // The lab mark hangs on tonight's lesson only, never on one that is done or to come.
        const mark = isDone ? " ✓" : isTonight ? ` · 今晚${isLab ? " · 实验课" : ""}` : "";
        // What is said to the user's own concern comes with nearly every lesson: it is read once, with tonight's.
        const isNew = isTonight || bodies[index] !== bodies[place];
        return (
          <View key={episodeIndex} style={[styles.lesson, isDone && styles.done]}>
            <View aria-hidden style={styles.rail}>
              <View style={[styles.thread, index === 0 && styles.first]} />
              <View style={[styles.knot, isTonight && styles.lit]} />
            </View>
            <View style={styles.words}>
              <AppText style={[styles.label, isTonight && styles.now]}>
                {`${episodeDisplayLabel(episodeIndex, season)}${mark}`}
              </AppText>
              <AppText style={isTonight ? h5Styles.longLead : styles.title}>{headline}</AppText>
              {isNew ? (
                <AppText numberOfLines={isTonight ? undefined : 2} style={styles.body}>
                  {bodies[index]}
                </AppText>
              ) : null}
            </View>
          </View>
        );
      })}
    </AppSheet>
  );
}

/**
 * Serves as the rail's width, the knot's size and its radius, which makes the knot a circle in the
 * middle of the thread.
 */
const KNOT = 9;
const THREAD = "#3A4568";

/**
 * The first row's thread starts at 26, just below its knot, which ends at 16 + 9 = 25; so no line
 * rises above the season's first lesson. In the other rows it runs the full height and joins the
 * neighbours, which is why the space between lessons is padding inside the row: a margin would
 * break the line.
 */
const styles = StyleSheet.create({
  lesson: { flexDirection: "row", gap: Spacing.md },
  done: { opacity: 0.72 },
  rail: { width: KNOT, alignItems: "center" },
  thread: { position: "absolute", top: 0, bottom: 0, width: 1, backgroundColor: THREAD },
  first: { top: 26 },
  knot: { width: KNOT, height: KNOT, marginTop: 16, borderRadius: KNOT, backgroundColor: THREAD },
  lit: { backgroundColor: Colors.brand.primaryLight },
  words: { flex: 1, minWidth: 0, gap: 2, paddingVertical: Spacing.md },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  now: { color: Colors.brand.primaryLight },
  title: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  body: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
