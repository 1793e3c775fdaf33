import { useState } from "react";
import { AppModal, type PageProps } from "@/ui";
import { PeerGardenScreen } from "./PeerGardenScreen";
import { PeerList } from "./PeerList";
import type { PeerGardenView, VisitPeer } from "./types";

const TOAST_BOTTOM = 118;

/** The gardens of others: a page, and a part of the user's own garden. */
export default function GardenVisit({ visible, onClose, peerId }: PageProps<"peerGarden">) {
  const [asked, setAsked] = useState<{ visible: boolean; peerId?: string | undefined }>({ visible: false });
  /** Whose garden is to open by itself, once. */
  const [wantedId, setWantedId] = useState<string>();
  const [garden, setGarden] = useState<PeerGardenView | null>(null);
  const [peers, setPeers] = useState<readonly VisitPeer[] | null>(null);
  if (asked.visible !== visible || asked.peerId !== peerId) {
    setAsked({ visible, peerId });
    setWantedId(visible ? peerId : undefined);
    if (visible) setGarden(null);
  }
  function leaveGarden() {
    // What was seen in the garden is newer than the list.
    const left = garden?.pests.length ?? -1;
    setPeers(peers?.map((peer) => (peer.id === garden?.peer.id ? { ...peer, pestLeft: left } : peer)) ?? null);
    setGarden(null);
  }
  /** News of a garden that has been left brings nobody back there. */
  const renew = (next: PeerGardenView) => setGarden((shown) => (shown?.peer.id === next.peer.id ? next : shown));
  return (
    <AppModal
      visible={visible}
      animationType="fade"
      onRequestClose={garden ? leaveGarden : onClose}
      {...(garden && { toastBottom: TOAST_BOTTOM })}
      aria-label="访同学的园"
    >
      {garden ? (
        <PeerGardenScreen key={garden.peer.id} view={garden} onChange={renew} onBack={leaveGarden} />
      ) : (
        <PeerList
          key={wantedId}
          peers={peers}
          wantedId={wantedId}
          onPeers={setPeers}
          onOpen={(view) => {
            setWantedId(undefined);
            setGarden(view);
          }}
          onClose={onClose}
        />
      )}
    </AppModal>
  );
}
