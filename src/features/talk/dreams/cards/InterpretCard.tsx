/*
 * Lays out an interpreted dream as labelled layers on one sheet, with the actions beneath. Its
 * words come entirely from the session that the message carries, so the card still reads in full
 * after the store has dropped that session. The store is asked only whether the session can still
 * be sent or saved. The card hands the session on to Actions, which follows the stored
 * interpretations and the letters as they change.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { MessageCardProps } from "@/features/talk/cards/messageCards";
import { AppText, Button, openPage, Spacing, TextLink } from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { handleInterpretDispatch, handleInterpretSaveDiary } from "../controller/deeds";
import { CardFrame } from "./CardFrame";
import { DeedButton } from "./DeedButton";
import { Paper, paperStyles } from "./paper";

/**
 * The card is a digest: of five clues it shows the first two, while the page for rereading is
 * given the whole session.
 */
const MOST_IMAGERY = 2;

const Layer = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.layer}>
    <AppText style={paperStyles.label}>{label}</AppText>
    {children}
  </View>
);

/**
 * Each deed has its own pair of conditions. While the session is kept, its button can run; once
 * its flag is set, the button stays as a sign that it was done, even if the session is gone from
 * the store. With neither, it disappears. Both flags are read from the session passed in, not from
 * the stored one.
 */
function Actions({ session }: { session: DreamInterpretSession }) {
  const { id, dispatched, savedToDiary } = session;
  // The first letter counts as the newest, so the store has to keep its latest in front. With no
  // letters this is undefined, and the comparison link stays away even after a dispatch, since it
  // needs an id to open.
  const newest = useStored(standinReports, ([letter]) => letter);
  // What the store no longer holds can't be sent or saved.
  const isKept = useStored(dreamInterprets, ({ sessions }) => sessions.some((kept) => kept.id === id));
  return (
    <View style={styles.actions}>
      <View style={styles.buttons}>
        <Button
          label="逐层重读"
          onPress={() => openPage("dreamInterpretation", { session })}
          variant="ghost"
          size="sm"
          style={styles.button}
        />
        {isKept || dispatched ? (
          <DeedButton
            label="让Velmo替我看后面"
            doneLabel="已入梦"
            isDone={dispatched}
            run={() => handleInterpretDispatch(id)}
            variant="primary"
            style={styles.button}
          />
        ) : null}
        {isKept || savedToDiary ? (
          <DeedButton
            label="记入梦日记"
            doneLabel="已记入日记"
            isDone={savedToDiary}
            run={() => handleInterpretSaveDiary(id)}
            style={styles.button}
          />
        ) : null}
      </View>
      <View style={styles.links}>
        <TextLink label="解梦档案" onPress={() => openPage("dreamArchive")} />
        {dispatched && newest ? (
          <TextLink label="双线对照" onPress={() => openPage("parallelDreams", { reportId: newest.id })} />
        ) : null}
      </View>
    </View>
  );
}

/** The three layers of a dream in short; page by page they are read on their own. */
export default function InterpretCard({ card: session, newestRef }: MessageCardProps<DreamInterpretSession>) {
  // Weather, clues, Velmo's words and the prophecy may be empty and then vanish along with their
  // labels; the layers for feeling and open question stand in every case. Clues are keyed by
  // motif, so the two that are shown must not share one.
  const { dreamWeatherLabel, emotionLayer, imageryLayers, openQuestion, velmoWords, prophecy } = session;
  return (
    <CardFrame newestRef={newestRef}>
      <Paper style={styles.sheet}>
        <View style={styles.head}>
          <AppText role="heading" style={paperStyles.title}>
            梦境解译
          </AppText>
          {dreamWeatherLabel ? <DrawnText style={paperStyles.note}>{dreamWeatherLabel}</DrawnText> : null}
        </View>
        <Layer label="醒来感">
          <AppText style={paperStyles.text}>{emotionLayer}</AppText>
        </Layer>
        {imageryLayers.length ? (
          <Layer label="意象线索">
            {imageryLayers.slice(0, MOST_IMAGERY).map(({ motif, personalNote }) => (
              <AppText key={motif} style={paperStyles.text}>
                {personalNote ? `${motif} — ${personalNote}` : motif}
              </AppText>
            ))}
          </Layer>
        ) : null}
        <Layer label="未竟问">
          <AppText style={paperStyles.text}>{openQuestion}</AppText>
        </Layer>
        {velmoWords ? <AppText style={[paperStyles.note, styles.words]}>{velmoWords}</AppText> : null}
        {prophecy ? (
          <Layer label="明早可验证">
            <AppText style={paperStyles.text}>{prophecy}</AppText>
          </Layer>
        ) : null}
        <Actions session={session} />
      </Paper>
    </CardFrame>
  );
}

/**
 * Between one and three buttons can be in the action row. It wraps when they don't fit, and
 * flexGrow spreads the spare width, so that a line with a single button is filled too.
 */
const styles = StyleSheet.create({
  sheet: { gap: Spacing.lg },
  head: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "baseline",
    justifyContent: "space-between",
    gap: Spacing.sm,
  },
  layer: { gap: 4 },
  words: { fontStyle: "italic" },
  actions: { gap: Spacing.xl },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1 },
  links: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing["2xl"], rowGap: Spacing.xl },
});
