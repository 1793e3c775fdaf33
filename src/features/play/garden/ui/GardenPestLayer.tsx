/*
 * Places the pests in boxes worked out from their slot and the garden's size. The pest whose id
 * equals slashPestId is drawn as the one to cut; meanwhile the others are dimmed and lose their
 * labels. No state is kept here: taps and finished slashes go up with the whole pest.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "@/ui";
import { GARDEN_PEST_TAP_HINT } from "../rules/constants";
import { pestLayerBox } from "../rules/places";
import type { GardenPest } from "../rules/types";
import { IdlePest, SlashedPest } from "./GardenPestSprite";

interface Props {
  pests: readonly GardenPest[];
  /** The pest that is being slashed. */
  slashPestId: string | undefined;
  width: number;
  height: number;
  onPress: (pest: GardenPest) => void;
  onSlashComplete: (pest: GardenPest) => void;
}

/** The pests on their places. What comes of a slash, the garden's screen decides. */
export function GardenPestLayer({ pests, slashPestId, width, height, onPress, onSlashComplete }: Props) {
  // An id whose pest has left the list counts as no slashing, so the others don't stay dimmed.
  const isSlashing = pests.some(({ id }) => id === slashPestId);
  // toSorted makes a copy and leaves the readonly prop alone. Where two layers are equal, the
  // higher slot is drawn on top.
  return pests
    .toSorted((a, b) => a.slot - b.slot)
    .map((pest) => {
      const { id, slot, monsterId } = pest;
      const isTarget = id === slashPestId;
      // The layer becomes the zIndex and the size goes to the sprite; what remains is the box's
      // style.
      const { layer, size, ...box } = pestLayerBox(slot, width, height, isTarget);
      return (
        <View key={id} style={[styles.box, box, { zIndex: layer }]}>
          {isTarget ? (
            <SlashedPest monsterId={monsterId} size={size} onComplete={() => onSlashComplete(pest)} />
          ) : (
            <>
              <IdlePest
                monsterId={monsterId}
                phaseKey={slot}
                size={size}
                isDimmed={isSlashing}
                onPress={() => onPress(pest)}
              />
              <View style={styles.band}>
                {isSlashing ? null : <AppText style={styles.tag}>{GARDEN_PEST_TAP_HINT}</AppText>}
              </View>
            </>
          )}
        </View>
      );
    });
}

/**
 * The band keeps its height of 16 without a label, so the dimmed pests don't drop when a slash
 * begins.
 */
const styles = StyleSheet.create({
  box: { position: "absolute", alignItems: "center", justifyContent: "flex-end", pointerEvents: "box-none" },
  /** The label stands under the pest's feet: above, it would hide the plants. */
  band: { height: 16, justifyContent: "flex-end", pointerEvents: "none" },
  tag: {
    paddingHorizontal: 4,
    borderRadius: 7,
    overflow: "hidden",
    fontSize: 10,
    lineHeight: 14,
    color: "#E8ECFF",
    backgroundColor: "rgba(11,14,26,0.55)",
  },
});
