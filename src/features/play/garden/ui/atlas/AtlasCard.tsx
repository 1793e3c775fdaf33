/*
 * Draws one atlas entry as a card: a large picture on a night-coloured plate, a column of facts,
 * and a sideways strip of the stages seen so far. The entry brings the user's own numbers, the
 * catalogue brings the name and texts of the kind, and the two are joined by the seed id. One
 * stage, worked out from those seen, decides both the large picture and the form line. The card
 * holds no state, so a changed entry is enough to redraw it.
 */
import { LinearGradient } from "expo-linear-gradient";
import { Image, ScrollView, StyleSheet, View } from "react-native";
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import type { SleepAtlasEntry } from "@/features/mind/seeds/types";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import { atlasDisplayStage, plantStageArt, plotPlantArt, seedHeroArt, seedThumbArt } from "../../art/plantArt";
import { PLANT_STAGE_LABEL } from "../../rules/nourish";

/** One kind: the best that it has ever been, and what the user has had of it. */
export function AtlasCard({ entry }: { entry: SleepAtlasEntry }) {
  // The stages double as keys of the strip, so a stage may stand in the list once. An empty
  // residue note leaves out its line.
  const { seedId, stagesSeen, sourceEvent, timesPlanted, timesHarvested, totalSeEarned, lastResidueNote } = entry;
  // The catalogue's source steps in when the entry's own source event is empty.
  const { name, stageReady, blurb, source } = resolveSeedMeta(seedId);
  const stage = atlasDisplayStage(stagesSeen);
  // Pictures are tried from the particular to the general: the kind's own at this stage, then the
  // common one of the stage. A seed leaves this undefined, and the plate then shows the seed's
  // hero picture. The strip below falls back differently, to the seed's thumbnail.
  const grown = stage === "seed" ? undefined : (plotPlantArt(stage, seedId) ?? plantStageArt(stage));
  return (
    <View style={styles.card}>
      <LinearGradient colors={["#27305c", Colors.bg.card2, Colors.bg.deep]} style={styles.plate}>
        <View style={styles.moon} />
        <Image {...(grown ?? seedHeroArt(seedId))} aria-hidden resizeMode="contain" style={styles.hero} />
      </LinearGradient>
      <View style={styles.texts}>
        <AppText role="heading" style={styles.name}>
          {name}
        </AppText>
        <AppText style={styles.form}>{`形态 · ${PLANT_STAGE_LABEL[stage]} → 「${stageReady}」`}</AppText>
        <AppText style={styles.blurb}>{blurb}</AppText>
        <AppText style={styles.fact}>{`来源 · ${sourceEvent || source}`}</AppText>
        <AppText style={styles.fact}>{`种植 ${timesPlanted} 次 · 采露 ${timesHarvested} 次`}</AppText>
        <AppText style={styles.fact}>{`累计收获 · ${totalSeEarned} SE`}</AppText>
        {lastResidueNote ? <AppText style={styles.residue}>{`封存残留 · ${lastResidueNote}`}</AppText> : null}
      </View>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.stages}>
        {stagesSeen.map((seen) => (
          <View key={seen} style={styles.stage}>
            <Image
              {...(seen === "seed" ? seedThumbArt(seedId) : (plotPlantArt(seen, seedId) ?? seedThumbArt(seedId)))}
              aria-hidden
              resizeMode="contain"
              resizeMethod="resize"
              style={styles.thumb}
            />
            <AppText style={styles.label}>{PLANT_STAGE_LABEL[seen]}</AppText>
          </View>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The moon is taken out of the layout but has no offsets, so the plate's centring places it behind
 * the picture. Its radius of 85 is half of 170, which makes it a circle. The plate leaves 25 above
 * and below it, less than the glow reaches, and the hidden overflow trims the rest at the rounded
 * edge.
 */
const styles = StyleSheet.create({
  card: { marginBottom: Spacing["3xl"] },
  plate: {
    height: 220,
    borderRadius: Radius.modal,
    overflow: "hidden",
    alignItems: "center",
    justifyContent: "center",
  },
  moon: {
    position: "absolute",
    width: 170,
    height: 170,
    borderRadius: 85,
    backgroundColor: "rgba(170,190,255,0.07)",
    boxShadow: "0 0 60px 24px rgba(150,175,255,0.1)",
  },
  hero: { width: 200, height: 200 },
  texts: { gap: 4, paddingTop: Spacing.lg },
  name: { ...Typography.styles.screenTitle, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
  form: { ...Typography.styles.secondary, color: "#FFE9B0" },
  blurb: { ...Typography.styles.body, marginVertical: 4, color: Colors.text.primary },
  fact: { ...Typography.styles.secondary, color: Colors.text.secondary },
  residue: { ...Typography.styles.secondary, fontStyle: "italic", color: Colors.text.secondary },
  stages: { gap: Spacing.lg, paddingTop: Spacing.md },
  stage: { minWidth: 44, alignItems: "center", gap: 2 },
  thumb: { width: 42, height: 42 },
  label: { ...Typography.styles.caption, color: Colors.text.secondary },
});
