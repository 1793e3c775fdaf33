import { StyleSheet, View } from "react-native";
import {
  lessonBody,
  listCurriculumForSheet,
  resolveSeasonEpisode,
  seasonLabel,
} from "@/features/play/nightSchool/lessons/curriculum";
import { episodeDisplayLabel } from "@/features/play/nightSchool/store/state";
import type { MainConcern } from "@/features/user/profile/types";
import { AppSheet, AppText, Borders, Colors, Radius, Spacing, Typography } from "@/ui";

interface Props {
  visible: boolean;
  /** Nights of this week. */
  chapter: number;
  concern?: MainConcern | undefined;
  isLab: boolean;
  onClose: () => void;
}

/** The season's lessons, with tonight's and those that are done. */
export function NightSchoolCurriculumSheet({ visible, chapter, concern, isLab, onClose }: Props) {
  const tonight = resolveSeasonEpisode(chapter);
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="本周课表"
      subtitle={`${seasonLabel(tonight.season)} · 与睡眠连载同步 · 主持人Velmo`}
      contentStyle={styles.list}
    >
      {isLab ? (
        <AppText style={styles.body}>今晚为实验课模式：课表主题不变，内容由Velmo按你的睡眠数据生成今晚实验。</AppText>
      ) : null}
      {listCurriculumForSheet(chapter, concern).map(({ template, season }) => {
        const { episodeIndex, headline } = template;
        const isTonight = season === tonight.season && episodeIndex === tonight.episode;
        const isDone = season < tonight.season || (season === tonight.season && episodeIndex < tonight.episode);
        const mark = isDone ? " ✓" : isTonight ? ` · 今晚${isLab ? " · 实验课" : ""}` : "";
        return (
          <View key={episodeIndex} style={[styles.lesson, isTonight && styles.tonight, isDone && styles.done]}>
            <AppText style={styles.label}>{`${episodeDisplayLabel(episodeIndex, season)}${mark}`}</AppText>
            <AppText style={styles.title}>{headline}</AppText>
            <AppText numberOfLines={2} style={styles.body}>
              {lessonBody(template, concern)}
            </AppText>
          </View>
        );
      })}
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  list: { gap: Spacing.sm },
  lesson: { gap: 2, padding: Spacing.lg, borderRadius: Radius.card, backgroundColor: Colors.bg.card, ...Borders.card },
  tonight: { borderWidth: 1, borderColor: Colors.brand.primary },
  done: { opacity: 0.72 },
  label: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
  title: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  body: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
