/*
 * Lets the user choose a Wi-Fi name from a scan by the phone, or type one. usePhoneWifi scans when
 * the sheet becomes visible and again at each pull to refresh, and gives the modal the networks, a
 * hint or an error, and the busy flag. A tapped row and a typed name both end in choose, which
 * trims the name, reports it and closes the sheet. A failed scan opens the typed way by itself, so
 * the user is never left without one.
 */
import { useEffect, useRef, useState } from "react";
import { RefreshControl, ScrollView, StyleSheet, View } from "react-native";
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import {
  AppSheet,
  AppText,
  Borders,
  BusyRow,
  Button,
  Colors,
  choiceState,
  h5Styles,
  Pressable,
  Spacing,
  Typography,
} from "@/ui";
import { PairingField, pairingStyles, ToggleLink } from "./pieces";
import { isWifi24g, type PhoneWifiNetwork, type PhoneWifiScanResult, scanPhoneWifiNetworks } from "./wifiNetworks";

/**
 * Stands in before the first answer and as the base of the state after a failure. It is one shared
 * object, so spread it into a new one instead of changing it.
 */
const NOTHING: PhoneWifiScanResult = { networks: [], locationEnabled: true };

/**
 * Location comes first because it can explain an empty list, and its hint shows even beside
 * networks that were found. With location on, an empty list gives the refresh hint and three
 * networks give "", which draws nothing.
 */
function hintFor({ locationEnabled, networks }: PhoneWifiScanResult): string {
  if (!locationEnabled) return "请打开手机定位后再扫，否则列表可能是空的";
  return networks.length === 0 ? "没扫到热点。下拉列表刷新再试" : "";
}

/** The networks around the phone, looked for at each opening; those of the last one stay in view meanwhile. */
function usePhoneWifi(isWanted: boolean) {
  // A new look doesn't clear this, so the old rows stay until the new answer replaces them.
  const [seen, setSeen] = useState(NOTHING);
  // Both texts are set together, so at most one of them is filled.
  const [said, setSaid] = useState({ hint: "", error: "" });
  const [isLooking, setLooking] = useState(false);
  // Holds the token of the newest look. It is a ref so that a look still waiting from an earlier
  // render reads the present value, not the one it started with.
  const latest = useRef({});

  async function look() {
    // A new object equals only itself, which makes it a token without any counting.
    const mine = {};
    latest.current = mine;
    setLooking(true);
    setSaid({ hint: "", error: "" });
    // A failure becomes an ordinary value here, so it passes the same check for the newest look as
    // a success does.
    const found = await scanPhoneWifiNetworks().catch((failure: unknown) => ({
      error: readableFailure(failure, "没能扫到附近的 Wi‑Fi，请手动输入名称"),
    }));
    // Only the newest look counts.
    if (latest.current !== mine) return;
    // This stays below the check: an older look that ends late must not stop the spinner of the
    // newer one.
    setLooking(false);
    if ("error" in found) {
      // The rows go, since they can't be vouched for any more, but the name of the network the
      // phone was last seen in is kept.
      setSeen(({ currentSsid }) => ({ ...NOTHING, currentSsid }));
      setSaid({ hint: "", error: found.error });
    } else {
      setSeen(found);
      setSaid({ hint: hintFor(found), error: "" });
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: at each opening
  useEffect(() => {
    // Closing the sheet doesn't stop a look under way; its answer is still stored unless a newer
    // look has begun.
    if (isWanted) void look();
  }, [isWanted]);
  return { ...seen, ...said, isLooking, look };
}

interface RowProps {
  network: PhoneWifiNetwork;
  isCurrent: boolean;
  isSelected: boolean;
  onPress: () => void;
}

function NetworkRow({ network, isCurrent, isSelected, onPress }: RowProps) {
  const { ssid, rssi, frequency, secure } = network;
  // This only marks the row. One that isn't 2.4 GHz gets a warning but can still be pressed: 2412
  // is usable, 5180 is not.
  const isUsable = isWifi24g(frequency);
  // isCurrent yields false for other networks, which filter(Boolean) drops below, so a row reads
  // "2.4G · 加密 · -50 dBm" without a gap.
  const facts = [isUsable ? "2.4G" : "5G", secure ? "加密" : "开放", isCurrent && "当前已连", `${rssi} dBm`];
  return (
    <Pressable
      role="button"
      {...choiceState(isSelected)}
      onPress={onPress}
      style={({ pressed }) => [
        h5Styles.hubRow,
        pairingStyles.choice,
        isSelected && Borders.selected,
        pressed && h5Styles.pressed,
      ]}
    >
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.hubTitle}>{ssid}</AppText>
        <AppText style={h5Styles.hubCaption}>{facts.filter(Boolean).join(" · ")}</AppText>
      </View>
      {isUsable ? null : <AppText style={styles.warning}>可能连不上</AppText>}
    </Pressable>
  );
}

interface Props {
  visible: boolean;
  /** The name now in the form. */
  selectedSsid: string;
  onClose: () => void;
  /**
   * Gets a trimmed name that is never empty; onClose follows at once.
   */
  onSelect: (ssid: string) => void;
}

/** Chooses the Wi-Fi that a bed is brought into: from what the phone hears, or typed in. */
export function WifiNetworkPickerModal({ visible, selectedSsid, onClose, onSelect }: Props) {
  const { networks, currentSsid, hint, error, isLooking, look } = usePhoneWifi(visible);
  const [manual, setManual] = useState({ isOpen: false, ssid: "" });
  const [wasVisible, setWasVisible] = useState(false);
  // Setting state while rendering makes React render again before it draws, so an opening doesn't
  // flash the text typed last time. wasVisible starts as false, so a sheet mounted open also
  // counts as an opening.
  if (visible !== wasVisible) {
    setWasVisible(visible);
    if (visible) setManual({ isOpen: false, ssid: selectedSsid });
  }
  // Without a list there is no other way.
  const isTyping = manual.isOpen || error !== "";
  // Folding the field away keeps what was typed in it.
  const toggle = () => setManual({ ...manual, isOpen: !manual.isOpen });

  function choose(name: string) {
    const ssid = name.trim();
    // A blank name does nothing and leaves the sheet open.
    if (!ssid) return;
    onSelect(ssid);
    onClose();
  }

  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="选择 Wi‑Fi"
      subtitle="只支持 2.4GHz。点选名称后只要输入密码。下拉可刷新列表。"
      maxHeight="86%"
      scrollable={false}
      keyboardAvoiding
      contentStyle={styles.body}
    >
      <ScrollView
        style={styles.list}
        contentContainerStyle={styles.rows}
        keyboardShouldPersistTaps="handled"
        refreshControl={
          <RefreshControl refreshing={isLooking} onRefresh={() => void look()} tintColor={Colors.brand.primaryLight} />
        }
      >
        {hint ? <AppText style={pairingStyles.hint}>{hint}</AppText> : null}
        {error ? <AppText style={styles.warning}>{error}</AppText> : null}
        {isTyping ? (
          <>
            <PairingField
              placeholder="Wi‑Fi 名称"
              value={manual.ssid}
              onChangeText={(ssid) => setManual({ isOpen: true, ssid })}
              onSubmitEditing={() => choose(manual.ssid)}
              autoCapitalize="none"
            />
            <Button label="使用这个名称" fullWidth onPress={() => choose(manual.ssid)} />
          </>
        ) : null}
        {manual.isOpen && !error ? <ToggleLink label="收起手动输入" isOpen onPress={toggle} /> : null}
        {isLooking && networks.length === 0 ? <BusyRow text="正在扫描附近热点…" /> : null}
        {networks.map((network) => (
          <NetworkRow
            key={network.ssid}
            network={network}
            isCurrent={network.ssid === currentSsid}
            isSelected={network.ssid === selectedSsid}
            onPress={() => choose(network.ssid)}
          />
        ))}
      </ScrollView>
      {isTyping ? null : <ToggleLink label="热点没出现？手动输入名称" isOpen={false} onPress={toggle} />}
    </AppSheet>
  );
}

const { body } = Typography.fontFamily;

/**
 * The sheet's own scrolling is off, so the list takes the free height, and minHeight 0 lets it
 * shrink and scroll within.
 */
const styles = StyleSheet.create({
  body: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
  list: { flex: 1, minHeight: 0 },
  rows: { gap: Spacing.sm, paddingBottom: Spacing.sm },
  warning: { ...Typography.styles.secondary, fontFamily: body, color: Colors.semantic.warning },
});
