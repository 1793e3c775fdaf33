import { StyleSheet, View } from "react-native";
import { ConnectionStatusIndicator } from "@/features/nights/deviceKit/ConnectionStatusIndicator";
import { AppText, Colors, LiveText, Typography } from "@/ui";
import { qelLinkStatusLabel } from "../qel/liveness";
import type { BedHomeProps } from "./types";

type Props = Pick<BedHomeProps, "online" | "connecting" | "stale" | "firmware">;

/** The state of the bed's link: whether the readings beside it are of this moment. */
export function LinkBox({ online = false, connecting = false, stale = false, firmware }: Props) {
  return (
    <View>
      <View style={styles.state}>
        <ConnectionStatusIndicator
          size={7}
          color={online ? Colors.semantic.success : Colors.semantic.warning}
          paused={!online}
        />
        <LiveText standing style={styles.label}>
          {qelLinkStatusLabel({ isLive: online, waiting: connecting, hasReport: stale })}
        </LiveText>
      </View>
      {firmware ? <AppText style={styles.firmware}>{`固件 ${firmware}`}</AppText> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  state: { flexDirection: "row", alignItems: "center", gap: 2 },
  label: { ...Typography.styles.caption, fontWeight: "600", color: Colors.text.primary },
  firmware: { ...Typography.styles.caption, paddingLeft: 4, color: Colors.text.muted },
});
