/*
 * Sets one dream of the user beside one letter and marks the images the two have in common. The
 * page resolves the pair from two optional ids and the two stores, and shows a plain notice when
 * no pair comes out. Pair then lays out the shared words, the user's dream and the letter from top
 * to bottom. The same list of shared words feeds the heading and the marks in both texts, so they
 * agree.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { type ParallelPair, resolveParallelPair } from "@/features/mind/dreams/proxy/imagery";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { DeedButton } from "@/features/talk/dreams/cards/DeedButton";
import { Ink, Paper, paperStyles } from "@/features/talk/dreams/cards/paper";
import { usePictures } from "@/features/talk/dreams/cards/pictures";
import { handleStandinMerge } from "@/features/talk/dreams/controller/deeds";
import { DreamPanelImage } from "@/features/talk/dreams/DreamPanelImage";
import { AppText, Colors, type PageProps, Spacing, Typography, useLive } from "@/ui";
import { ArrowLeftRight } from "@/ui/lineIcons";
import { DreamPage } from "./DreamPage";
import { splitHighlights } from "./highlights";
import { useOpening } from "./useOpening";

interface SharedProps {
  text: string;
  words: readonly string[];
}

/**
 * The pieces are nested in one outer text so that they flow and wrap as a single paragraph. Plain
 * pieces are strings and need no key; only the marked ones are elements.
 */
const HighlightedText = ({ text, words }: SharedProps) => (
  <AppText style={paperStyles.text}>
    {splitHighlights(text, words).map((piece, index) =>
      piece.isShared ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces are nothing but their order
        <AppText key={index} style={styles.shared}>
          {piece.text}
        </AppText>
      ) : (
        piece.text
      ),
    )}
  </AppText>
);

/**
 * Cuts the list before the hook sees it, so one picture at most is asked for. It draws nothing
 * when the list is empty or the hook has no picture to give.
 */
function FirstPicture({ uris }: { uris: readonly string[] }) {
  const first = usePictures(uris.slice(0, 1))?.[0];
  return first ? <DreamPanelImage uri={first.uri} width={140} height={100} /> : null;
}

/** So many shared images stand on one line. */
const FEW = 3;

/**
 * The number of words sets the size for the whole group: three words are all large, and a fourth
 * makes all of them smaller. With none, a sentence takes the place of the heading as well.
 */
function SharedImagery({ words }: { words: readonly string[] }) {
  if (!words.length) return <AppText style={styles.apart}>两条梦线尚未碰面，多记几晚可能会呼应。</AppText>;
  return (
    <View style={styles.imagery}>
      <AppText style={paperStyles.label}>呼应的意象</AppText>
      <View style={styles.words}>
        {words.map((word) => (
          <AppText key={word} style={words.length > FEW ? styles.word : styles.largeWord}>
            {word}
          </AppText>
        ))}
      </View>
    </View>
  );
}

/**
 * The date, when it matches last night's, changes only the heading; the line below shows it as
 * stored.
 */
function UserDream({ userDream, sharedImagery }: Pick<ParallelPair, "userDream" | "sharedImagery">) {
  // `imageUri` must stand before `imageUris` in this pattern, because the default of the second
  // reads the first. The default applies only when the list is undefined: a dream with one single
  // picture becomes a list of one, while a stored empty list stays empty.
  const { date, mood, text, imageUri, imageUris = imageUri ? [imageUri] : [] } = userDream;
  // The date of a dream that was told in the conversation has no year.
  const isLastNight = useLive(() => date !== "" && getLastNightDate().endsWith(date));
  return (
    <View style={styles.dream}>
      <AppText role="heading" style={styles.heading}>
        {isLastNight ? "你昨晚的梦" : "你的梦"}
      </AppText>
      <AppText style={paperStyles.label}>{`${date} · ${mood}`}</AppText>
      <HighlightedText text={text} words={sharedImagery} />
      <FirstPicture uris={imageUris} />
    </View>
  );
}

/**
 * Acts are numbered from 1 and their texts serve as keys, so two acts of one letter must differ.
 */
function Letter({ standinReport, sharedImagery }: Pick<ParallelPair, "standinReport" | "sharedImagery">) {
  // The number before an act and the words before the message are joined to the text ahead of
  // highlighting, so the splitter gets the whole line.
  const { title, mood, acts, standinMessage, imageUris } = standinReport;
  return (
    <Paper style={styles.card}>
      <AppText role="heading" style={styles.heading}>
        Velmo的梦境来信
      </AppText>
      <AppText style={paperStyles.title}>{title}</AppText>
      <AppText style={paperStyles.label}>{mood}</AppText>
      {acts.map((act, index) => (
        <HighlightedText key={act} text={`${index + 1}. ${act}`} words={sharedImagery} />
      ))}
      <HighlightedText text={`Velmo对你说：${standinMessage}`} words={sharedImagery} />
      <FirstPicture uris={imageUris} />
    </Paper>
  );
}

/**
 * The children receive the whole pair and take out what they need. The merge is offered only when
 * the page was opened with a report id, since the deed works from that id and not from the pair; a
 * pair found without one can be read but not merged.
 */
function Pair({ pair, reportId }: { pair: ParallelPair; reportId?: string }) {
  return (
    <View style={styles.pair}>
      <SharedImagery words={pair.sharedImagery} />
      <UserDream {...pair} />
      <View style={styles.divider}>
        <View style={styles.line} />
        <ArrowLeftRight size={16} color={Ink.faint} />
        <AppText style={paperStyles.label}>平行</AppText>
        <View style={styles.line} />
      </View>
      <Letter {...pair} />
      {reportId ? (
        <DeedButton
          label="编织成一条连续剧"
          doneLabel="已合并入梦日记"
          run={() => handleStandinMerge(reportId)}
          style={styles.merge}
        />
      ) : null}
    </View>
  );
}

/** Her dream beside the user's own. */
export default function ParallelPage({ visible, onClose, reportId, dreamEntryId }: PageProps<"parallelDreams">) {
  // As the key of Pair, a new value mounts it afresh, so the merge button doesn't carry its state
  // from one opening into the next.
  const opening = useOpening(visible);
  // Both stores are read through hooks, so the pair is resolved again when the reports or the
  // diary change while the page is open.
  const pair = resolveParallelPair(reportId, dreamEntryId, useStored(standinReports), useStored(dreamDiary));
  return (
    <DreamPage visible={visible} onClose={onClose} eyebrow="PARALLEL DREAMS" title="双线对照">
      {pair ? (
        <Pair key={opening} pair={pair} reportId={reportId} />
      ) : (
        <AppText style={styles.missing}>需要一条你的梦记录和一封Velmo的来信，才能对照。</AppText>
      )}
    </DreamPage>
  );
}

/**
 * The two lines of the divider share the space left by the icon and its label, which keeps those
 * centred. The words have a gap between columns only, so wrapped rows sit close. A margin in
 * percent is measured on the width of the parent, not its height.
 */
const styles = StyleSheet.create({
  pair: { gap: Spacing.xl, paddingTop: Spacing.sm },
  imagery: { gap: Spacing.xs },
  words: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg },
  largeWord: { ...Typography.styles.displaySecondary, fontFamily: Typography.fontFamily.brandBold, color: Ink.accent },
  word: { ...Typography.styles.navigationTitle, fontFamily: Typography.fontFamily.brandBold, color: Ink.accent },
  apart: { ...Typography.styles.secondary, fontStyle: "italic", color: Colors.text.muted },
  dream: { gap: Spacing.sm },
  card: { gap: Spacing.sm },
  heading: { ...Typography.styles.secondary, fontWeight: "600", color: Ink.accent },
  shared: { fontWeight: "600", color: Ink.accent, backgroundColor: "rgba(108,123,255,0.24)" },
  divider: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  line: { flex: 1, height: StyleSheet.hairlineWidth, backgroundColor: Ink.line },
  merge: { alignSelf: "stretch" },
  missing: { ...Typography.styles.body, marginTop: "40%", textAlign: "center", color: Colors.text.secondary },
});
