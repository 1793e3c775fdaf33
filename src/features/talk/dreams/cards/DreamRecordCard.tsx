/*
 * Draws the message card of a recorded dream by laying the live diary entry over what the message
 * carried. Diary and letters are both subscribed to, so pictures painted later and the link to the
 * comparison page turn up by themselves. Text and mood come from the card alone. Posting to zu is
 * offered in every case, while the other actions depend on the pictures, the text or the letters.
 */
import { StyleSheet } from "react-native";
import { cutText } from "@/core/cutText";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { isDreamIncomplete } from "@/features/mind/dreams/proxy/imagery";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { MessageCardProps } from "@/features/talk/cards/messageCards";
import { AppText, Button, openPage, Spacing, TextLink } from "@/ui";
import { handleDreamCompletion } from "../controller/deeds";
import { UNASKED_MOOD } from "../dreamRecordTool";
import { shareDream } from "../shareDream";
import { CardFrame } from "./CardFrame";
import { DeedButton } from "./DeedButton";
import { DreamPictureShare } from "./DreamPictureShare";
import { PictureStrip } from "./PictureStrip";
import { Ink, Paper, paperStyles } from "./paper";
import { usePictures } from "./pictures";
import type { DreamRecord } from "./types";

/**
 * Longest text shown whole: 120 characters stay as they are, 121 go through cutText and get an
 * ellipsis. The shares below still receive the full text.
 */
const PREVIEW = 120;

/** A dream that was just told, with its pictures. */
export default function DreamRecordCard({ card, newestRef }: MessageCardProps<DreamRecord>) {
  const { text, entryId } = card;
  // The marker for a mood that was never asked becomes empty here, once, so that neither the note
  // nor the two shares present it as a feeling.
  const mood = card.mood === UNASKED_MOOD ? "" : card.mood;
  const hasLetters = useStored(standinReports, (letters) => letters.length > 0);
  // Its pictures may have been painted after the card came.
  const entry = useStored(dreamDiary, (diary) => diary.find(({ id }) => id === entryId));
  // Both fields come from the same source, so captions stay with their pictures. An entry whose
  // list is empty still wins, as an empty array is truthy; the card serves only when the entry or
  // its list is missing.
  const { imageUris, panelCaptions } = entry?.imageUris ? entry : card;
  // The checks below tell no result from an empty one: without a list neither strip nor hint
  // appears, and a list of length 0 brings the hint.
  const pictures = usePictures(imageUris ?? [], panelCaptions);
  return (
    <CardFrame newestRef={newestRef}>
      <Paper style={styles.sheet}>
        <AppText role="heading" style={paperStyles.label}>
          梦境插画 · 已记入日记
        </AppText>
        {pictures?.length ? <PictureStrip pictures={pictures} /> : null}
        <AppText style={paperStyles.text}>{text.length > PREVIEW ? `${cutText(text, PREVIEW)}…` : text}</AppText>
        {mood ? <AppText style={paperStyles.note}>{`醒来时感觉：${mood}`}</AppText> : null}
        {pictures ? <DreamPictureShare text={text} mood={mood} pictures={pictures} /> : null}
        {pictures?.length === 0 ? (
          <AppText style={styles.hint}>插画加载中或暂未生成，可重新记梦生成插画</AppText>
        ) : null}
        <Button
          label="发到zu"
          variant="ghost"
          size="sm"
          onPress={() => void shareDream({ text, mood, imageUris: imageUris ?? [] })}
        />
        {isDreamIncomplete(text) ? (
          <DeedButton label="让Velmo替我看后面" run={() => handleDreamCompletion({ entryId, text }).then(() => null)} />
        ) : null}
        {hasLetters ? (
          <TextLink label="双线对照" onPress={() => openPage("parallelDreams", { dreamEntryId: entryId })} />
        ) : null}
      </Paper>
    </CardFrame>
  );
}

const styles = StyleSheet.create({
  sheet: { gap: Spacing.md, padding: Spacing.lg },
  hint: { ...paperStyles.label, fontStyle: "italic", color: Ink.faint },
});
