/*
 * Draws a dream letter from its heading down through acts, message, pictures, enclosures and
 * postscript to the questions and actions. LetterView first joins the copy it was given with the
 * stored report of the same id, then passes the joined letter to every section, so that all of
 * them agree on pictures and answers. Whether such a report exists also decides which actions are
 * offered. What the letter lacks is left out, mostly without a word.
 */
import { Image, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getKeepsakeEnergyValue, resolveKeepsakeId } from "@/features/mind/dreams/proxy/keepsakes";
import { standinReports } from "@/features/mind/dreams/proxy/standinStore";
import { AppText, EnergyGlyph, getIcon, Spacing, Typography } from "@/ui";
import { Stamp } from "../envelope/EnvelopeArt";
import { keepsakeArt } from "./keepsakeArt";
import { LetterActions } from "./LetterActions";
import { LetterChoices } from "./LetterChoices";
import { PictureStrip } from "./PictureStrip";
import { Ink, Paper, paperStyles } from "./paper";
import { usePictures } from "./pictures";
import type { StandinLetter } from "./types";

/**
 * Looked up once for the module, so the component stays the same between renders and isn't mounted
 * anew.
 */
const Seed = getIcon("achievement_seed");

interface Props {
  letter: StandinLetter;
  /** The letter is a page, whose own title says what it is. */
  isPage?: boolean;
}

/**
 * The source comes before isAutonomous: a letter from lazy_bed that is autonomous too gets 赖床加成
 * and not Velmo续梦. Any other source earns a badge only when the letter is autonomous.
 */
function sourceBadge({ source, isAutonomous }: StandinLetter): string | undefined {
  if (source === "story") return "枕边续写";
  if (source === "lazy_bed") return "赖床加成";
  return isAutonomous ? "Velmo续梦" : undefined;
}

function Head({ letter, isPage }: Props) {
  // At most two badges are left after undefined is dropped. Their text serves as the key, so
  // source and season must not read the same.
  const badges = [sourceBadge(letter), letter.seasonTag].filter((badge) => badge !== undefined);
  return (
    <View style={styles.head}>
      <View style={styles.top}>
        <View style={styles.badges}>
          {isPage ? null : <AppText style={paperStyles.label}>梦境来信</AppText>}
          {letter.isRareEvent ? <AppText style={[styles.badge, styles.rare]}>奇遇</AppText> : null}
          {badges.map((badge) => (
            <AppText key={badge} style={styles.badge}>
              {badge}
            </AppText>
          ))}
        </View>
        <Stamp size={42} />
      </View>
      <AppText role="heading" style={paperStyles.title}>
        {letter.title}
      </AppText>
      {letter.mood ? <AppText style={paperStyles.note}>{letter.mood}</AppText> : null}
    </View>
  );
}

/** What lay in the envelope beside the letter. */
function Enclosures({ letter }: { letter: StandinLetter }) {
  // The two fallbacks differ. An empty keepsakeId is replaced by one resolved from the item,
  // because || skips empty strings; energyEarned uses ??, so an earned 0 is shown as 0 and isn't
  // replaced by the keepsake's own value. The hard spaces keep the number on one line with its
  // unit.
  const { item, keepsakeId, energyEarned, gardenSeedName } = letter;
  // A seed alone is enough to open the box. The item is compared with undefined, so an empty one
  // still draws its picture and label, only without the energy.
  if (item === undefined && !gardenSeedName) return null;
  return (
    <View style={paperStyles.box}>
      {item === undefined ? null : (
        <View style={styles.enclosure}>
          <Image
            source={keepsakeArt(keepsakeId || resolveKeepsakeId(item))}
            aria-hidden
            resizeMode="contain"
            style={styles.keepsake}
          />
          <AppText style={styles.enclosed}>
            {`可带走：${item}`}
            {item ? (
              <>
                {" ·\u00A0"}
                <EnergyGlyph />
                {`${energyEarned ?? getKeepsakeEnergyValue(keepsakeId, item)}\u00A0SE`}
              </>
            ) : null}
          </AppText>
        </View>
      )}
      {gardenSeedName ? (
        <View style={styles.enclosure}>
          <View style={styles.seed}>
            <Seed size={20} color="#A9CF8F" />
          </View>
          <AppText style={styles.enclosed}>{`还带回一粒${gardenSeedName} · 已进种袋`}</AppText>
        </View>
      ) : null}
    </View>
  );
}

/** What she adds below her name. */
function Postscript({ letter }: { letter: StandinLetter }) {
  // Each line stands or falls by itself. Keywords need their length checked, as an empty array is
  // truthy and would leave a bare label. The ternary also keeps a length of 0 from being rendered
  // as text outside a text element, which React Native refuses.
  const { keywords, contrastNote, bedtimeClosing, deepSleepBonus, dreamDebtNote } = letter;
  return (
    <View style={styles.postscript}>
      {keywords.length ? <AppText style={paperStyles.note}>{`关键词：${keywords.join(" · ")}`}</AppText> : null}
      {contrastNote ? <AppText style={paperStyles.note}>{`若你本人去：${contrastNote}`}</AppText> : null}
      {bedtimeClosing ? <AppText style={paperStyles.note}>{`你睡前说：${bedtimeClosing}`}</AppText> : null}
      {deepSleepBonus ? <AppText style={[paperStyles.note, styles.said]}>{deepSleepBonus}</AppText> : null}
      {dreamDebtNote ? (
        <AppText style={[paperStyles.note, styles.said, { color: Ink.amber }]}>{dreamDebtNote}</AppText>
      ) : null}
    </View>
  );
}

function Pictures({ letter }: { letter: StandinLetter }) {
  // There are three outcomes: nothing while the letter names no pictures or the hook has no list,
  // the strip for a list with entries, and a notice when the letter names pictures but the list is
  // empty.
  const pictures = usePictures(letter.imageUris, letter.panelCaptions);
  if (!letter.imageUris.length || !pictures) return null;
  return pictures.length ? (
    <PictureStrip pictures={pictures} isRetold />
  ) : (
    <AppText style={paperStyles.label}>这几幅画不在这部手机上。</AppText>
  );
}

/** Velmo's letter from the dream, as a sheet of paper: in the conversation and as a page. */
export function LetterView({ letter: copy, isPage }: Props) {
  // Drawn pictures, and an answer that was given elsewhere, stand only in the letter itself.
  const own = useStored(standinReports).find(({ id }) => id === copy.reportId);
  // Just these two fields come from the store. Pictures are replaced outright, even by an empty
  // list, while the fabrication falls back to the copy when the report has none. A copy that still
  // asks, beside a report with accepted set to false, thus shows the refusal and no buttons.
  const letter = own ? { ...copy, imageUris: own.imageUris, fabrication: own.fabrication ?? copy.fabrication } : copy;
  // Acts are numbered from 1 and keyed by their text, so no two acts in a letter may be the same.
  const { acts, personaArcBeat, standinMessage } = letter;
  return (
    <Paper style={styles.sheet}>
      <Head letter={letter} isPage={isPage} />
      <View style={paperStyles.rule} />
      <View style={styles.acts}>
        {acts.map((act, index) => (
          <AppText key={act} style={paperStyles.text}>
            <AppText style={styles.number}>{`${index + 1}. `}</AppText>
            {act}
          </AppText>
        ))}
        {personaArcBeat ? <AppText style={paperStyles.note}>{`支线 · ${personaArcBeat}`}</AppText> : null}
      </View>
      {standinMessage ? (
        <AppText style={[paperStyles.text, styles.message]}>{`Velmo对你说：${standinMessage}`}</AppText>
      ) : null}
      <Pictures letter={letter} />
      <Enclosures letter={letter} />
      <Postscript letter={letter} />
      <LetterChoices letter={letter} />
      <LetterActions letter={letter} isKept={own !== undefined} />
    </Paper>
  );
}

/**
 * The keepsake picture and the column around the smaller seed icon are both 44 wide, so the words
 * beside them start at the same place.
 */
const styles = StyleSheet.create({
  sheet: { gap: Spacing.lg },
  head: { gap: 6 },
  top: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  badges: { flex: 1, flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 6 },
  badge: {
    ...Typography.styles.caption,
    paddingHorizontal: 7,
    paddingVertical: 1,
    borderRadius: 8,
    overflow: "hidden",
    color: Ink.soft,
    backgroundColor: Ink.wash,
  },
  rare: { color: Ink.amber, backgroundColor: "rgba(243,174,98,0.14)" },
  acts: { gap: Spacing.md },
  number: { color: Ink.faint },
  message: {
    fontStyle: "italic",
    paddingLeft: Spacing.md,
    borderLeftWidth: 2,
    borderLeftColor: "rgba(188,196,255,0.4)",
  },
  enclosure: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  keepsake: { width: 44, height: 44 },
  seed: { width: 44, alignItems: "center" },
  enclosed: { ...Typography.styles.secondary, lineHeight: 22, flex: 1, color: Ink.text },
  postscript: { gap: 6 },
  said: { fontStyle: "italic" },
});
