/*
 * Collects the errand that Velmo is to dream: the wish, the persona, the flavour and what to tell
 * on waking. One state object holds the answers, starts from today's wish and what the
 * conversation asked, and is submitted whole. While a mission is active, it is shown on top and
 * the form below is locked, so a second one can't be sent from here.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getNextArcThreshold, getPersonaArcCount, getPersonaArcStage } from "@/features/mind/dreams/proxy/personaArcs";
import { standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import { STANDIN_PERSONAS, STANDIN_RISKS } from "@/features/mind/dreams/proxy/standinTables";
import type { StandinMission, StandinPersona } from "@/features/mind/dreams/proxy/types";
import { ToolField } from "@/features/talk/creativeTools/forms/ToolField";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import { useKeptForm } from "@/features/talk/creativeTools/forms/useKeptForm";
import type { ToolFormProps } from "@/features/talk/creativeTools/toolTypes";
import { AppText, Button, Colors, H5ChipGroup, openPage, Radius, Spacing, Typography } from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { readStandinWish, wishOfToday } from "./filledForms";
import { useActiveMission } from "./useActiveMission";

/**
 * The type parameter keeps the ids as a union of literals, so a touched chip fits its field
 * without a cast.
 */
const toChips = <Id extends string>(choices: readonly { id: Id; label: string }[]) =>
  choices.map(({ id, label }) => ({ value: id, label }));
const PERSONAS = toChips(STANDIN_PERSONAS);
const RISKS = toChips(STANDIN_RISKS);

/**
 * The order of the tests decides. A pending choice goes first because the user has to act on it: a
 * "lazy_bed" mission that waits for a choice gets the title about choosing, not the one about the
 * bonus.
 */
function titleOf({ status, source, isAutonomous }: StandinMission): string {
  if (status === "choice_pending") return "Velmo回来了 · 请先选一条路";
  if (source === "lazy_bed") return "赖床加成 · Velmo在梦里多铺了一集";
  return isAutonomous ? "Velmo续梦中" : "Velmo已替你入梦";
}

/**
 * The note tests the same status as the title, so both either send the user to the letter above or
 * promise a telling in the morning.
 */
const UnderWay = ({ mission }: { mission: StandinMission }) => (
  <View style={styles.status}>
    <AppText style={styles.statusTitle}>{titleOf(mission)}</AppText>
    <AppText numberOfLines={2} style={styles.wish}>
      {mission.wish}
    </AppText>
    <AppText style={styles.note}>
      {`${mission.personaLabel} · ${mission.status === "choice_pending" ? "在上方来信里选 A 或 B" : "预计明早讲给你听"}`}
    </AppText>
  </View>
);

/** How far Velmo has come in this form. */
function arcLine(persona: StandinPersona): string {
  const next = getNextArcThreshold(persona);
  // Null means that no threshold is left to reach. Otherwise the nights still missing are the
  // threshold less the count: with a threshold of 7 and a count of 4, the line says 3.
  const left = next === null ? "已满级" : `再 ${next - getPersonaArcCount(persona)} 晚升级`;
  return `支线 · ${getPersonaArcStage(persona)?.title} · ${left}`;
}

export function Form({ tool, asked = {}, onFill, onSubmit }: ToolFormProps) {
  // Asked values come later in the spread and so win over today's wish. The initial state is built
  // on mounting only, which keeps the user's edits when the props change.
  const [filled, setFilled] = useState(() => readStandinWish({ ...wishOfToday(), ...asked }));
  const { wish, persona, customPersona, risk, bedtimeClosing } = filled;
  // Works on the newest state, so a change to one field can't bring back an old value of another.
  const fill = (change: Partial<typeof filled>) => setFilled((current) => ({ ...current, ...change }));
  // Gets the answers as they stand after each edit, not only those that are submitted.
  useKeptForm(filled, onFill);
  const mission = useActiveMission();
  // The stored value isn't used by the selector, as arcLine gets its figures by the persona;
  // reading through the store ties the line to changes of the profile. It is worked out for
  // "custom" too, though not shown then, because a hook can't be called conditionally.
  const arc = useStored(standinProfile, () => arcLine(persona));
  // One flag governs the fields, the chips, the fading and the submit button, so they can't
  // disagree. The buttons for the record and the gallery don't depend on it and stay usable during
  // a mission.
  const isLocked = mission !== undefined;
  // Even when unlocked, the submit button waits for a wish with more than spaces in it; the other
  // answers don't hold it back.
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      {mission ? <UnderWay mission={mission} /> : null}
      <View style={[styles.fields, isLocked && styles.locked]}>
        <AppText style={styles.label}>今晚替我去…</AppText>
        <ToolField
          value={wish}
          onChangeText={(text) => fill({ wish: text })}
          placeholder="比如：替我去见小时候外婆家的那棵树"
          lines={3}
          editable={!isLocked}
        />
        <AppText style={styles.label}>入梦时的Velmo</AppText>
        <H5ChipGroup options={PERSONAS} value={persona} onChange={(id) => fill({ persona: id })} disabled={isLocked} />
        {persona === "custom" ? (
          <ToolField
            value={customPersona}
            onChangeText={(text) => fill({ customPersona: text })}
            placeholder="自定义Velmo的样子…"
            editable={!isLocked}
          />
        ) : (
          <AppText style={styles.note}>{arc}</AppText>
        )}
        <AppText style={styles.label}>梦境风味</AppText>
        <H5ChipGroup options={RISKS} value={risk} onChange={(id) => fill({ risk: id })} disabled={isLocked} />
        <AppText style={styles.label}>若醒来还记得，请Velmo告诉我…</AppText>
        <ToolField
          value={bedtimeClosing}
          onChangeText={(text) => fill({ bedtimeClosing: text })}
          placeholder="比如：那棵树是否还在"
          editable={!isLocked}
        />
      </View>
      <Button
        label={isLocked ? "Velmo还在梦里" : "让Velmo替我入梦"}
        disabled={isLocked || !wish.trim()}
        onPress={() => onSubmit(filled)}
        fullWidth
      />
      <DrawnText style={styles.note}>拆信时，Velmo带回的陈列室物件可兑换少量能量 ✨</DrawnText>
      <View style={styles.ways}>
        <Button label="夜游记录" variant="secondary" onPress={() => openPage("standinRecord")} style={styles.way} />
        <Button label="陈列室" variant="secondary" onPress={() => openPage("keepsakeGallery")} style={styles.way} />
      </View>
    </ToolFrame>
  );
}

const styles = StyleSheet.create({
  status: { gap: 4, padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.brand.secondaryGlow },
  statusTitle: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.brand.secondary },
  wish: { ...Typography.styles.secondary, color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  fields: { gap: Spacing.md },
  locked: { opacity: 0.45 },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  ways: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  way: { flexGrow: 1 },
});
