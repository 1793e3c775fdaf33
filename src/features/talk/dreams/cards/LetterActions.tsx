/*
 * Offers what a reader can do once a letter is read: post it, save it, compare or merge it with a
 * dream, send Velmo out again, or open the record. Posting works from the letter object itself,
 * while saving, comparing and merging go by reportId and are shown only if the caller says the
 * letter is kept. The diary is subscribed to, so the last two appear as soon as it holds a dream
 * of the user's own.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary, isOwnDream } from "@/features/mind/dreams/diary/diaryStore";
import { toTool } from "@/features/talk/intents/toTool";
import { Button, openPage, Spacing, TextLink } from "@/ui";
import { closePage } from "@/ui/pages";
import { handleStandinMerge, handleStandinSaveDiary } from "../controller/deeds";
import { shareDream } from "../shareDream";
import { DeedButton } from "./DeedButton";
import type { StandinLetter } from "./types";

interface Props {
  letter: StandinLetter;
  /** The letter itself is still there: a copy can't be saved or merged. */
  isKept: boolean;
}

/** The record shows all letters above itself: one that lies open beneath it would stay there. */
function openRecord() {
  closePage("dreamLetter");
  openPage("standinRecord");
}

/**
 * Parts that are missing are dropped before the rest is joined with blank lines: a title, one act
 * and no message give the title, an empty line and the act. Unfiltered, the absent message would
 * leave a gap at the end.
 */
function share({ title, acts, standinMessage, imageUris, mood }: StandinLetter): void {
  const words = [title, acts.join("\n"), standinMessage && `Velmo对你说：${standinMessage}`];
  void shareDream({ text: words.filter(Boolean).join("\n\n"), imageUris, mood });
}

/** What can be done with a letter that was read. */
export function LetterActions({ letter, isKept }: Props) {
  const { reportId } = letter;
  // The hook stands left of isKept on purpose: the other way round, && would skip it for a copy,
  // and React needs the same hooks on each render.
  const hasDreams = useStored(dreamDiary, (diary) => diary.some(isOwnDream)) && isKept;
  return (
    <View style={styles.all}>
      <View style={styles.buttons}>
        <Button label="发朋友圈" size="sm" onPress={() => share(letter)} style={styles.button} />
        {isKept ? (
          <DeedButton
            label="记入梦日记"
            doneLabel="已记入日记"
            run={() => handleStandinSaveDiary(reportId)}
            style={styles.button}
          />
        ) : null}
        {hasDreams ? (
          <Button
            label="双线对照册"
            onPress={() => openPage("parallelDreams", { reportId })}
            variant="ghost"
            size="sm"
            style={styles.button}
          />
        ) : null}
        {hasDreams ? (
          <DeedButton
            label="与我的梦合并成连续剧"
            doneLabel="已与你的梦合并入日记"
            run={() => handleStandinMerge(reportId)}
            variant="ghost"
            style={styles.button}
          />
        ) : null}
      </View>
      <View style={styles.links}>
        <TextLink label="让Velmo再去一次" onPress={toTool("dream_standin")} />
        <TextLink label="查看夜游记录" onPress={openRecord} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  all: { gap: Spacing.xl },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1 },
  links: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: Spacing.lg,
    rowGap: Spacing.xl,
  },
});
