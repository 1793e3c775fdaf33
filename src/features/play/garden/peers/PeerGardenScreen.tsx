/*
 * Shows somebody else's garden and lets the user drive its pests away. A tap selects a pest, the
 * pest layer reports when the slashes are complete, and only then is the outcome asked for. The
 * parent owns the garden: this screen hands it a view without the pest, then a freshly fetched
 * one. Its own state is mainly which pest is being slashed and which one awaits an answer, and
 * while an answer is awaited no second pest can be taken on.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { gardenDay } from "@/core/days";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import { AppText, Button, Colors, Layout, Spacing, showToast, Typography, UserAvatar, useLive } from "@/ui";
import { GARDEN_PEST_TAP_HINT, GARDEN_VISIT_OCCUPIED_HINT } from "../rules/constants";
import { removePestById } from "../rules/pests";
import { pestSlotPos } from "../rules/places";
import { lookAtPlots } from "../rules/plotLooks";
import type { GardenPest } from "../rules/types";
import { GardenChip } from "../ui/GardenChip";
import { GardenEnterHint } from "../ui/GardenEnterHint";
import { GardenPestLayer } from "../ui/GardenPestLayer";
import { GardenScene, useGardenPulse, useViewSize } from "../ui/GardenScene";
import { GardenTopBar } from "../ui/GardenTopBar";
import { PlotHotspot } from "../ui/PlotHotspot";
import { GardenSeGainFx, type SeGainFx } from "./GardenSeGainFx";
import type { PeerGardenView, PeerSmashReason } from "./types";
import { useVisitProgress } from "./useVisitProgress";
import { getPeerGarden, smashPeerPest } from "./visits";

/**
 * Reasons without a text here get the general refusal in the toast.
 */
const REFUSALS: Partial<Record<PeerSmashReason, string>> = {
  daily_capped: "今日驱压已达上限",
  no_pest: "这只已经散了",
  not_visitable: "只能访好友或同小队同学",
  guest_not_allowed: "请先登录账号再访园",
  peer_missing: "对方还没有上传花园",
};

const QUIET = "这座园此刻很安静";
const CHIP_TOP = 52;
const GAP = 10;

interface Props {
  view: PeerGardenView;
  onChange: (view: PeerGardenView) => void;
  onBack: () => void;
}

/** Somebody else's garden: its plants are looked at, its pests driven away. */
export function PeerGardenScreen({ view, onChange, onBack }: Props) {
  const insets = useSafeAreaInsets();
  const { size, onLayout } = useViewSize();
  const scene = useGardenPulse();
  const visits = useVisitProgress();
  const today = useLive(() => gardenDay());
  const tonight = useLive(() => getNightDateFromDate());
  const { peer, plants } = view;
  // Judged at the first render only, so the hint does not return when the pests change. The parent
  // keys the screen by peer, which gives another garden its own start.
  const [hint, setHint] = useState(view.pests.length ? GARDEN_VISIT_OCCUPIED_HINT : undefined);
  const [slashPestId, slash] = useState<string>();
  /** The pest whose pieces have flown off while the server is still asked. */
  const [settlingId, setSettlingId] = useState<string>();
  // A first guess until the chip reports its real height; the hint below is placed by it.
  const [chipHeight, setChipHeight] = useState(34);
  const [fx, setFx] = useState<SeGainFx | null>(null);
  // Hides the pest without removing it from the view. If the smash is refused, clearing settlingId
  // brings it back.
  const pests = settlingId ? removePestById(view.pests, settlingId) : view.pests;
  const plots = lookAtPlots(plants, pests, false, { today, tonight });
  // A pest is not called driven away before the server has said so.
  const left = view.pests.length;
  const standing = left ? `压力漏进园里了 · ${GARDEN_PEST_TAP_HINT} ${left}` : "今日已清净";
  // Checked against the pests on show, because the selected id may belong to one that a refresh
  // has taken away. Going by the id alone would then block every further tap.
  const isSlashing = pests.some(({ id }) => id === slashPestId);
  const invitation = `${left ? GARDEN_PEST_TAP_HINT : QUIET} · 不偷植株`;
  const line = settlingId ? "压力正在散开…" : isSlashing ? "在怪身上划三刀 · 碎块会朝天散开" : invitation;

  function pressPest({ id }: GardenPest) {
    if (settlingId || isSlashing) return;
    // The daily limit is checked before the slash begins, so nobody slashes in vain.
    if (!visits.remaining) showToast("今日驱压已达上限");
    else slash(id);
  }
  function pressPlant(index: number) {
    const look = plots[index];
    if (look?.plant) showToast(look.isInfested ? GARDEN_PEST_TAP_HINT : "同学的植株只供观赏，不偷植株");
  }

  // Without an answer the garden stays as it is shown.
  async function refresh() {
    const next = await getPeerGarden(peer.id);
    if (next) onChange(next);
  }
  async function smash({ id, slot }: GardenPest) {
    if (settlingId) return;
    const scope = captureMemoryScope();
    setSettlingId(id);
    const result = await smashPeerPest(peer.id, id, view);
    // If the scope has changed during the wait, the answer is dropped: no energy is booked, and
    // nothing more is shown or fetched.
    if (!isMemoryScopeCurrent(scope)) return;
    const { ok, earned, reason, remote } = result;
    visits.hear(result);
    if (ok) {
      scene.breathe();
      if (earned > 0) {
        // The slot position is a share of the scene, so it is multiplied by the measured size: x
        // of 0.5 on a width of 390 gives 195. The effect starts 12 points above the slot.
        const { x, y } = pestSlotPos(slot);
        setFx({ id: `se_${id}_${Date.now()}`, x: x * size.width, y: y * size.height - 12, earned });
      }
      // The server has paid for a visit to a real garden.
      if (!remote) {
        // The source id joins the day, the peer and the visit count, so that repeated visits to
        // one peer on the same day are told apart by the count.
        const claim = {
          claimType: "dream_garden_visit",
          sourceId: `garden_visit:${gardenDay()}:${peer.id}:${result.visits}`,
        };
        void earnEnergy(earned, "访园 · 赶走漏进来的压力", claim);
      }
      // Must come before settlingId is cleared, or the pest would show up again until the refresh
      // is through.
      onChange({ ...view, pests: removePestById(view.pests, id) });
    }
    showToast(ok ? `压力散开了 · SE+${earned}` : (REFUSALS[reason] ?? "暂时赶不走"));
    // The selection is released before the refresh, so the next pest can be tapped while the
    // garden is still being fetched.
    slash(undefined);
    setSettlingId(undefined);
    await refresh();
  }

  return (
    <View onLayout={onLayout} style={styles.screen}>
      <GardenScene size={size} pulse={scene}>
        {plots.map((look) =>
          look.plant ? <PlotHotspot key={look.index} look={look} {...size} onPress={pressPlant} /> : null,
        )}
        <GardenPestLayer
          pests={pests}
          slashPestId={slashPestId}
          {...size}
          onPress={pressPest}
          onSlashComplete={(pest) => void smash(pest)}
        />
      </GardenScene>
      <GardenTopBar
        title={`${peer.alias || "同学"}的园`}
        visual={<UserAvatar avatar={peer.avatar || "🌙"} avatarUri={peer.avatarUri ?? null} size={28} />}
        isBack
        onPress={onBack}
      />
      <GardenChip
        text={`${standing} · 今日驱 ${visits.visits}/${visits.max}`}
        top={insets.top + CHIP_TOP}
        onLayout={({ nativeEvent }) => setChipHeight(nativeEvent.layout.height)}
      />
      <GardenEnterHint text={hint} top={insets.top + CHIP_TOP + chipHeight + GAP} onDone={() => setHint(undefined)} />
      {fx ? <GardenSeGainFx key={fx.id} fx={fx} onDone={() => setFx(null)} /> : null}
      <View style={[styles.dock, { paddingBottom: Math.max(10, insets.bottom) }]}>
        <AppText style={styles.line}>{line}</AppText>
        <Button variant="ghost" label="返回同学列表" onPress={onBack} fullWidth />
      </View>
    </View>
  );
}

/**
 * The dock lies over the scene. With box-none its empty area lets touches through, and only its
 * children take them.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, overflow: "hidden", backgroundColor: "#0A0E1C" },
  dock: {
    position: "absolute",
    left: 0,
    right: 0,
    bottom: 0,
    zIndex: 20,
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    ...Layout.column,
    pointerEvents: "box-none",
  },
  line: { ...Typography.styles.secondary, color: Colors.text.primary, textAlign: "center" },
});
