/*
 * Lists the people whose gardens can be visited and opens one, either by a tap or by itself when
 * an id was asked for. The list and the opened garden belong to the parent, which gets them
 * through callbacks, so an earlier list can be shown while a new one loads. Both ways of opening
 * note the latest id in one ref and compare it after their wait, so only the last request counts.
 * A refused request for a wanted garden replaces the rows by an explanation.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  AppText,
  BusyRow,
  Colors,
  H5Lead,
  h5Styles,
  LiveText,
  PageFrame,
  Pressable,
  Spacing,
  showToast,
  Typography,
  UserAvatar,
} from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { GARDEN_PEST_TAP_HINT } from "../rules/constants";
import type { PeerGardenView, VisitPeer } from "./types";
import { useVisitProgress } from "./useVisitProgress";
import { getPeerGarden, listVisitPeers, resolvePeerGardenAccess } from "./visits";

const TITLE = "访同学的园";
/**
 * The keys are the access statuses other than "ok", so a refused status can be stored and looked
 * up directly.
 */
const REFUSALS = {
  not_visitable: "只能访互加好友或本周睡眠小队同学的园",
  peer_missing: "对方还没有上传花园",
  unreachable: "暂时连不上，等网络好了再来",
};

/**
 * A negative count means that the number of pests is not known. With 3 left the hint is followed
 * by ×3, with 0 the garden is called quiet, and a remote garden gets one more mark at the end.
 */
function captionOf({ pestLeft, remote }: VisitPeer): string {
  const standing = pestLeft < 0 ? "去园里看看" : pestLeft > 0 ? `${GARDEN_PEST_TAP_HINT} ×${pestLeft}` : "今日已清净";
  return remote ? `${standing} · 云端` : standing;
}

function PeerRow({ peer, isOpening, onPress }: { peer: VisitPeer; isOpening: boolean; onPress: () => void }) {
  const { alias, avatar, avatarUri } = peer;
  const caption = isOpening ? "正在走过去…" : captionOf(peer);
  return (
    <Pressable
      role="button"
      aria-label={`${alias}，${caption}`}
      aria-busy={isOpening}
      onPress={onPress}
      style={({ pressed }) => [h5Styles.hubRow, styles.row, pressed && h5Styles.pressed]}
    >
      <UserAvatar avatar={avatar} avatarUri={avatarUri ?? null} size={36} />
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.hubTitle}>{alias}</AppText>
        <AppText style={h5Styles.hubCaption}>{caption}</AppText>
      </View>
      <ChevronRight size={18} color={Colors.text.muted} />
    </Pressable>
  );
}

const Told = ({ title, text }: { title: string; text: string }) => (
  <View style={styles.told}>
    <LiveText style={styles.toldTitle}>{title}</LiveText>
    <AppText style={styles.toldText}>{text}</AppText>
  </View>
);

interface Props {
  /** As they were last known. */
  peers: readonly VisitPeer[] | null;
  /** Whose garden is to open by itself. */
  wantedId: string | undefined;
  onPeers: (peers: readonly VisitPeer[]) => void;
  onOpen: (view: PeerGardenView) => void;
  onClose: () => void;
}

/** Whom the user may visit. */
export function PeerList({ peers, wantedId, onPeers, onOpen, onClose }: Props) {
  const { visits, max } = useVisitProgress();
  const [openingId, setOpeningId] = useState<string>();
  // Nothing here clears a refusal. The parent keys this list by the wanted id, so another id
  // starts with fresh state.
  const [refusal, setRefusal] = useState<keyof typeof REFUSALS>();
  /** The last garden that was asked for; none once the list is left. */
  const wanted = useRef<string | undefined>(undefined);

  const enterWanted = useEffectEvent(async (id: string) => {
    wanted.current = id;
    const access = await resolvePeerGardenAccess(id);
    // The user may have left while access was being checked. Without this test a late answer would
    // still open the garden.
    if (wanted.current !== id) return;
    if (access.status === "ok") onOpen(access.view);
    else setRefusal(access.status);
  });
  // The list is fetched even while a wanted garden is opening, so that it can be there when the
  // user comes back from it.
  const load = useEffectEvent(async () => onPeers(await listVisitPeers()));
  useEffect(() => {
    void load();
    if (wantedId) void enterWanted(wantedId);
    // Clearing the ref on leaving makes every answer still on its way fail its comparison.
    return () => {
      wanted.current = undefined;
    };
  }, [wantedId]);

  // A tap on a second row takes over: the busy mark moves there, and the answer for the first row
  // is ignored. If no garden comes, the row is released and a toast says so.
  async function openPeer(id: string) {
    wanted.current = id;
    setOpeningId(id);
    const view = await getPeerGarden(id);
    if (wanted.current !== id) return;
    setOpeningId(undefined);
    if (view) onOpen(view);
    else showToast("同学园暂时找不到");
  }

  const isOpeningWanted = wantedId !== undefined && !refusal;
  // Undefined and empty differ here: undefined means the list is not loaded yet and shows the busy
  // row, while an empty list leads to the text about having nobody to visit. A wanted or refused
  // garden forces an empty list, and the conditions below keep that text away in both cases.
  const rows =
    isOpeningWanted || refusal
      ? []
      : peers?.map((peer) => (
          <PeerRow key={peer.id} peer={peer} isOpening={peer.id === openingId} onPress={() => void openPeer(peer.id)} />
        ));
  return (
    <PageFrame title={TITLE} close onBack={onClose} rows={rows ?? []}>
      <View style={styles.line}>
        <H5Lead>压力漏进园里了</H5Lead>
        <AppText style={styles.rules}>{`${GARDEN_PEST_TAP_HINT} · 不偷植株 · 今日 ${visits}/${max}`}</AppText>
      </View>
      {isOpeningWanted ? <BusyRow text="正在打开同学的园…" /> : null}
      {refusal ? <Told title="暂时进不去这座园" text={REFUSALS[refusal]} /> : null}
      {rows ? null : <BusyRow text="正在看谁的园开着…" />}
      {rows?.length === 0 && !isOpeningWanted && !refusal ? (
        <Told
          title="还没有可访的好友/小队同学"
          text="登录后与好友互加，或加入睡眠小队；对方上传花园后即可进去帮忙赶压力。"
        />
      ) : null}
    </PageFrame>
  );
}

const styles = StyleSheet.create({
  line: { gap: Spacing.xs, marginBottom: Spacing.lg },
  rules: { ...Typography.styles.secondary, color: Colors.text.secondary },
  row: { marginBottom: Spacing.sm },
  told: { gap: Spacing.xs },
  toldTitle: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  toldText: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
