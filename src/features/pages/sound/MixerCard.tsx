/*
 * Lays out a mixer of three channels, each with a fader, a mute button and a set of sources, above
 * a master volume. The CHANNELS table ties slot, wording and scenes together, and strips and
 * sources both walk it in the same order, so they line up as columns. Each piece selects its own
 * part of the player state and writes volume and mute straight to the player, while the choice of
 * a source goes up through onSource.
 */
import { StyleSheet, View } from "react-native";
import { type SoundSlotKey, setSlotMuted, setSlotVolume, setVolume } from "@/features/sound/sound";
import { getSceneIcon } from "@/features/sound/sound/sceneIcons";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import { useSoundPlayerPart } from "@/features/sound/sound/useSoundPlayerState";
import { AppText, Colors, choiceState, H5SectionHeader, h5Styles, Pressable, Typography, useStackedLayout } from "@/ui";
import { HorizontalFader, VerticalFader } from "./faders";

interface Channel {
  /**
   * Index into the player's slots, argument of its setters and React key in one, so each slot may
   * appear in one channel only.
   */
  slot: SoundSlotKey;
  letter: string;
  role: string;
  /** The scenes that go well in this layer, with a shorter name. */
  sources: readonly (readonly [sceneId: string, label: string])[];
}

/**
 * The short labels serve the chips alone; a strip takes the name of its scene from getSoundScene.
 * The ids are what icons, scene names and onSource work with, so they have to match the scene
 * list.
 */
const CHANNELS: readonly Channel[] = [
  {
    slot: "slotA",
    letter: "A",
    role: "场景",
    sources: [
      ["rain_terrace", "夏雨"],
      ["ocean", "海浪"],
      ["fireplace", "壁炉"],
      ["forest", "雨后林"],
    ],
  },
  {
    slot: "slotB",
    letter: "B",
    role: "底噪",
    sources: [
      ["noise_pink", "粉噪"],
      ["noise_brown", "棕噪"],
      ["noise_white", "白噪"],
    ],
  },
  {
    slot: "slotC",
    letter: "C",
    role: "纹理",
    sources: [
      ["crickets", "蟋蟀"],
      ["wind", "远风"],
      ["ocean_birds", "海鸟"],
    ],
  },
];

/**
 * Rounds to whole percents: 0.456 becomes "46%".
 */
const percent = (value: number): string => `${Math.round(value * 100)}%`;

/**
 * Moving the fader of a muted slot also unmutes it. A muted fader is drawn at 0, so without this
 * step a new volume would be set while the fader stayed at the bottom.
 */
function moveSlot(slot: SoundSlotKey, isMuted: boolean, value: number): void {
  if (isMuted) setSlotMuted(slot, false);
  setSlotVolume(slot, value);
}

/**
 * Handed through to the faders, so that the page can hold its scrolling while a finger moves one
 * of them.
 */
interface Drag {
  onDragStart: () => void;
  onDragEnd: () => void;
}

interface StripProps extends Drag {
  channel: Channel;
  isWide: boolean;
}

function ChannelStrip({ channel: { slot, letter, role }, isWide, ...drag }: StripProps) {
  const { sceneId, volume, muted } = useSoundPlayerPart(({ slots }) => slots[slot]);
  const Icon = getSceneIcon(sceneId);
  // Three cases: an empty slot reads 空, a known scene gives its name, and an id without a scene is
  // shown raw.
  const name = sceneId ? (getSoundScene(sceneId)?.name ?? sceneId) : "空";
  // For display only. A slot with volume 0.6 reads 60%, and 0% while muted, although volume still
  // holds 0.6.
  const value = muted ? 0 : volume;
  return (
    <View style={isWide ? styles.wideStrip : styles.strip}>
      <View style={isWide ? styles.wideHead : styles.head}>
        <AppText style={styles.role}>{`${letter} · ${role}`}</AppText>
        <Icon size={20} strokeWidth={1.7} color={sceneId ? Colors.brand.primaryLight : Colors.text.muted} />
        <AppText style={[styles.name, !sceneId && styles.emptyName]}>{name}</AppText>
      </View>
      <VerticalFader
        {...drag}
        label={`${role}音量`}
        value={value}
        isUnlit={!sceneId}
        onChange={(next) => moveSlot(slot, muted, next)}
      />
      <View style={styles.tail}>
        <AppText style={styles.percent}>{percent(value)}</AppText>
        <Pressable
          role="button"
          aria-label={muted ? `取消${role}静音` : `${role}静音`}
          onPress={() => setSlotMuted(slot, !muted)}
          style={({ pressed }) => [styles.mute, muted && styles.muted, pressed && styles.pressed]}
        >
          <AppText style={[styles.muteText, muted && styles.mutedText]}>M</AppText>
        </Pressable>
      </View>
    </View>
  );
}

interface ChipProps {
  sceneId: string;
  label: string;
  isOn: boolean;
  onPress: () => void;
}

/**
 * Keeps no selection of its own: Sources compares the ids and passes the result as isOn.
 */
function SourceChip({ sceneId, label, isOn, onPress }: ChipProps) {
  const Icon = getSceneIcon(sceneId);
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...choiceState(isOn)}
      onPress={onPress}
      style={({ pressed }) => [
        h5Styles.chip,
        styles.source,
        isOn && h5Styles.chipSelected,
        pressed && h5Styles.pressed,
      ]}
    >
      <Icon size={15} strokeWidth={1.7} color={isOn ? Colors.brand.primaryLight : Colors.text.muted} />
      <AppText numberOfLines={1} style={[h5Styles.chipLabel, isOn && h5Styles.chipLabelSelected]}>
        {label}
      </AppText>
    </Pressable>
  );
}

interface SourcesProps {
  channel: Channel;
  isWide: boolean;
  /**
   * The slot travels with the scene, because the id alone does not say which layer it is meant
   * for.
   */
  onSource: (slot: SoundSlotKey, sceneId: string) => void;
}

function Sources({ channel: { slot, sources }, isWide, onSource }: SourcesProps) {
  // Chips depend on the scene id alone, so volume and mute are left out of the selection. The slot
  // may hold a scene that is not among the sources; then no chip is lit.
  const { held } = useSoundPlayerPart(({ slots }) => ({ held: slots[slot].sceneId }));
  return (
    <View style={isWide ? styles.chipRow : styles.chipColumn}>
      {sources.map(([sceneId, label]) => (
        <SourceChip
          key={sceneId}
          sceneId={sceneId}
          label={label}
          isOn={held === sceneId}
          onPress={() => onSource(slot, sceneId)}
        />
      ))}
    </View>
  );
}

/**
 * The master has no mute, so its fader can call setVolume directly, without the detour that
 * moveSlot takes for a slot.
 */
function MasterRow(drag: Drag) {
  const { volume } = useSoundPlayerPart(({ volume }) => ({ volume }));
  return (
    <View style={styles.master}>
      <AppText style={styles.name}>总音量</AppText>
      <HorizontalFader {...drag} label="总音量" value={volume} onChange={setVolume} />
      <AppText style={[styles.percent, styles.masterPercent]}>{percent(volume)}</AppText>
    </View>
  );
}

interface Props extends Drag {
  onSource: SourcesProps["onSource"];
}

/** Three layers under one volume, mixed by hand. */
export function MixerCard({ onSource, ...drag }: Props) {
  // Read once here and passed down, so that strips and sources switch layout together.
  const isWide = useStackedLayout();
  // Shared by both blocks: equal gaps and flex 1 children keep each set of sources under its
  // strip. When stacked, the three strips come first and the three sets of sources follow, their
  // chips wrapping in rows.
  const columns = isWide ? styles.stack : styles.columns;
  return (
    <View>
      <H5SectionHeader title="自定义音律" subtitle="点选音源即可播放，推子调比例" />
      <View style={styles.mixer}>
        <View style={columns}>
          {CHANNELS.map((channel) => (
            <ChannelStrip key={channel.slot} channel={channel} isWide={isWide} {...drag} />
          ))}
        </View>
        <View style={columns}>
          {CHANNELS.map((channel) => (
            <Sources key={channel.slot} channel={channel} isWide={isWide} onSource={onSource} />
          ))}
        </View>
        <MasterRow {...drag} />
      </View>
    </View>
  );
}

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
/**
 * Tabular digits and the minimum widths of tail and masterPercent keep the layout still while a
 * percentage runs from one digit to three.
 */
const styles = StyleSheet.create({
  mixer: { gap: 18 },
  columns: { flexDirection: "row", gap: 8 },
  stack: { gap: 14 },
  strip: {
    flex: 1,
    alignItems: "center",
    gap: 12,
    paddingVertical: 14,
    borderRadius: 16,
    backgroundColor: Colors.bg.card,
  },
  wideStrip: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    padding: 14,
    borderRadius: 16,
    backgroundColor: Colors.bg.card,
  },
  head: { alignItems: "center", gap: 6 },
  wideHead: { flex: 1, gap: 6 },
  role: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  name: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: Colors.text.primary },
  emptyName: { color: Colors.text.muted },
  tail: { minWidth: 52, alignItems: "center", gap: 8 },
  percent: {
    ...Typography.styles.secondary,
    fontFamily: bodyMedium,
    fontVariant: ["tabular-nums"],
    color: Colors.text.secondary,
  },
  mute: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 12,
    backgroundColor: Colors.bg.card3,
  },
  muted: { backgroundColor: Colors.brand.secondaryGlow },
  muteText: { ...Typography.styles.secondaryAction, fontFamily: bodySemibold, color: Colors.text.secondary },
  mutedText: { color: Colors.brand.secondary },
  pressed: { opacity: 0.75 },
  /** The sources have no frames: ten would be louder than the three faders. */
  source: { borderColor: "transparent" },
  chipColumn: { flex: 1, gap: 8 },
  chipRow: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  master: { flexDirection: "row", alignItems: "center", gap: 14 },
  masterPercent: { minWidth: 44, textAlign: "right" },
});
