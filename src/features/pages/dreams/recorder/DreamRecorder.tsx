/*
 * Lets the user write down a dream, give it a mood and tags, have it painted, and file it. Each
 * edit goes through write into the shared recording, and useRecorder brings dream, pictures and
 * painting status back, so the page itself holds only whether a save is running. The footer first
 * offers to paint; once there are pictures it offers to finish through takeToTalk. Saving from the
 * title bar works in both states.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { isSvgDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  H5ChipGroup,
  h5Styles,
  LiveText,
  type PageProps,
  Spacing,
  Typography,
} from "@/ui";
import { PrivateNote } from "@/ui/PrivateNote";
import { saveDream, takeToTalk } from "./ending";
import { MoodRow } from "./MoodRow";
import { Pictures } from "./Pictures";
import { paintDream } from "./painting";
import { write } from "./recording";
import { useField, useRecorder } from "./useRecorder";

/**
 * The same word is stored as the tag and shown on its chip.
 */
const TAGS = ["飞行", "坠落", "被追", "水", "考试", "旧地", "亲人", "陌生人", "动物", "工作"].map((tag) => ({
  value: tag,
  label: tag,
}));

/**
 * The first case that fits wins. A blank text comes before everything, then the painter's status,
 * which also carries his failures, and only then the pictures.
 */
function hintFor({ dream, status, pictures, isAwake }: ReturnType<typeof useRecorder>): string {
  if (!dream.text.trim()) return "先写下梦的内容，再生成插画";
  if (status) return status;
  if (!pictures.length) return "写好梦了？点下面生成插画";
  if (pictures.every(isSvgDreamImage)) return `画师没连上，先垫了 ${pictures.length} 幅夜色，回头可以重画`;
  return `已生成 ${pictures.length} 幅插画${isAwake ? "，点下方「回到聊天」查看" : ""}`;
}

/** Opened half asleep, in the dark: the field comes first, everything else can wait. */
export default function DreamRecorder({ visible, onClose, paintsNewest = false }: PageProps<"dreamRecorder">) {
  const recorder = useRecorder();
  const { dream, pictures, captions, isAtWork, isAwake } = recorder;
  // The field can't be edited until isReady.
  const { field, isReady } = useField(visible, paintsNewest);
  const [isSaving, setSaving] = useState(false);
  // Spaces and line breaks alone count as blank, which bars saving, painting and repainting.
  const isBlank = !dream.text.trim();

  // Runs one of the two endings and closes the page only if it answers true. saveDream and
  // takeToTalk answer false when the dream could not be stored; the page then stays open with the
  // words still in it. Meanwhile isSaving disables the buttons, so that a second press can't file
  // the dream again.
  async function end(file: () => Promise<boolean>) {
    setSaving(true);
    const isDone = await file();
    setSaving(false);
    if (isDone) onClose();
  }
  // Builds a new list instead of changing the old one: with 水 and 飞行 chosen, 水 leaves only 飞行, and
  // 动物 is added at the end.
  const toggle = (tag: string) =>
    write({ tags: dream.tags.includes(tag) ? dream.tags.filter((other) => other !== tag) : [...dream.tags, tag] });

  // Painting is started without waiting and doesn't go through end, so the page stays open and may
  // also be closed while the pictures are made. With a blank text Pictures gets no onRepaint and
  // so shows no link for it.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="Velmo记梦"
      titleAccessory={
        <Button
          label="保存"
          variant="ghost"
          disabled={isBlank || isSaving}
          onPress={() => void end(saveDream)}
          style={styles.save}
        />
      }
      keyboardAvoiding
      footer={
        <View style={styles.footer}>
          <LiveText standing style={styles.hint}>
            {hintFor(recorder)}
          </LiveText>
          {pictures.length ? (
            <Button
              label={isAwake ? "完成 · 回到聊天看插画" : "完成"}
              disabled={isBlank || isSaving}
              onPress={() => void end(takeToTalk)}
              fullWidth
            />
          ) : (
            <Button
              label="生成梦境插画"
              loading={isAtWork}
              disabled={isBlank || isSaving}
              onPress={() => void paintDream()}
              fullWidth
            />
          )}
        </View>
      }
    >
      <AppTextInput
        ref={field}
        multiline
        editable={isReady}
        aria-label="梦的内容"
        placeholder="描述你的梦…可以模糊，可以碎片，写下来就是存在过的证据"
        value={dream.text}
        onChangeText={(text) => write({ text })}
        style={[h5Styles.field, h5Styles.longField, styles.field]}
      />
      <AppText style={styles.label}>醒来时的情绪</AppText>
      <MoodRow mood={dream.mood} onChange={(mood) => write({ mood })} />
      {pictures.length ? (
        <Pictures pictures={pictures} captions={captions} onRepaint={isBlank ? undefined : () => void paintDream()} />
      ) : null}
      <AppText style={styles.label}>梦中的意象（可多选）</AppText>
      <H5ChipGroup options={TAGS} value={dream.tags} onChange={toggle} />
      <View style={styles.promise}>
        <PrivateNote text="你的梦只属于你" />
      </View>
    </AppSheet>
  );
}

/**
 * Label and hint spread this shared text style and then set their own colour over it.
 */
const { secondary } = Typography.styles;
const styles = StyleSheet.create({
  save: { minWidth: 64 },
  field: { minHeight: 148 },
  label: { ...secondary, marginTop: Spacing.xl, marginBottom: Spacing.sm, color: Colors.text.secondary },
  promise: { marginTop: Spacing.xl },
  footer: { gap: Spacing.sm },
  hint: { ...secondary, textAlign: "center", color: Colors.text.secondary },
});
