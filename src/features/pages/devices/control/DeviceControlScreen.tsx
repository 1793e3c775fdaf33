/*
 * Shows one connected device, or the way to connect one, from a state that is kept outside React.
 * The page subscribes to that state and passes it down; the parts below change it through
 * `actions` and `change`, which brings the new state back by the same subscription. Opening the
 * page hands its intent to `openSheet`, and unmounting it calls `forgetSheet`. In a browser
 * preview the sheet is not opened, and a note stands in place of the content.
 */
import { useEffect, useSyncExternalStore } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { isWebPreview } from "@/core/buildSettings";
import { BringToTopContext } from "@/features/nights/deviceKit/bringToTop";
import { useDevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { MeasureActionSheet } from "@/features/nights/deviceKit/MeasureActionSheet";
import { AppModal, Colors, EmptyState, H5SecondaryHeader, h5Styles, type PageProps, Pressable, Spacing } from "@/ui";
import { Ellipsis } from "@/ui/lineIcons";
import { ConnectedLayout } from "../layout/ConnectedLayout";
import { showDeviceMenu } from "../layout/deviceMenu";
import { DevicePairingWizard } from "../pairing/DevicePairingWizard";
import { RewriteWifiSheet } from "../pairing/RewriteWifiSheet";
import { bindByCode } from "./actions/connect";
import { actions, openSheet } from "./control";
import { getDeviceSetups } from "./setups";
import { change, forgetSheet, getSheet, subscribeSheet } from "./sheet";
import { traitsOf } from "./traits";
import type { ControlState } from "./types";
import { useFieldInView } from "./useFieldInView";
import { WaitingCard } from "./WaitingCard";

/**
 * The order of the cases is their rank: a connection wins over an attempt that is still noted, a
 * named attempt over the restoring of the last device, and the wizard is left when none of them
 * applies.
 */
function Content({ state }: { state: ControlState }) {
  const { keyboardHeight, scroll, toTop, bringToTop, ensureFieldVisible } = useFieldInView();
  const { connected, connectingName, restoring, shownAdapter } = state;
  // The keyboard's height is added to the bottom padding, so the last field can be scrolled above
  // it: 300 of keyboard gives 380. Taps are `handled` so that a button works at the first touch
  // while the keyboard is open, instead of just closing it.
  return (
    <ScrollView
      {...scroll}
      contentContainerStyle={[styles.content, { paddingBottom: BOTTOM + keyboardHeight }]}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
    >
      {connected ? (
        <BringToTopContext value={bringToTop}>
          <ConnectedLayout state={state} actions={actions} />
        </BringToTopContext>
      ) : connectingName ? (
        <WaitingCard title="正在连接..." name={connectingName} adapterId={shownAdapter?.id} />
      ) : restoring ? (
        <WaitingCard title="正在连接上次设备..." name={shownAdapter?.name} adapterId={shownAdapter?.id} />
      ) : (
        <DevicePairingWizard
          state={state}
          actions={actions}
          onNewStep={toTop}
          onEnsureFieldVisible={ensureFieldVisible}
        />
      )}
    </ScrollView>
  );
}

/** The note in a browser, which reaches no device. */
const PreviewNote = () => (
  <View style={styles.content}>
    <EmptyState
      icon="device_ring"
      title="Web 预览模式"
      subtitle="蓝牙设备功能需在真机 App 中测试。此处仅用于预览设备页布局与样式。"
    />
  </View>
);

/** What opens above the sheet. */
function SheetsAbove({ state }: { state: ControlState }) {
  const { connected, shownAdapter, capabilities, measuring, codeKind } = state;
  // Being a hook, this runs on each render, with an empty id when no device is shown. The fallback
  // to `{}` covers a device without panels, for which no extra sheets are drawn.
  const { Sheets } = useDevicePanels(shownAdapter?.id ?? "") ?? {};
  // The measure sheet needs more than its flag: when the connection ends it disappears although
  // the flag is still set. The kind that a device offers only as records is taken out of its
  // choices. Each setup with a scanner has it mounted, but only those whose kinds include
  // `codeKind` are visible, and a code that arrives after `codeKind` was cleared is dropped.
  return (
    <>
      <MeasureActionSheet
        visible={state.measureSheetVisible && connected && shownAdapter?.connectionType === "ble"}
        capabilities={capabilities.filter((name) => name !== traitsOf(shownAdapter?.id ?? "").recordsOnly)}
        measuring={measuring}
        onClose={() => actions.set({ measureSheetVisible: false })}
        onMeasure={(kind, label) => void actions.runInstantMeasure(kind, label)}
      />
      <RewriteWifiSheet state={state} actions={actions} />
      {getDeviceSetups().map(({ kinds: [first], kinds, CodeScanner }) =>
        CodeScanner ? (
          <CodeScanner
            key={first}
            visible={codeKind !== null && kinds.includes(codeKind)}
            onClose={() => change({ codeKind: null })}
            onScanned={(text) => codeKind && bindByCode(codeKind, text)}
          />
        ) : null,
      )}
      {Sheets ? <Sheets state={state} actions={actions} /> : null}
    </>
  );
}

/** One open device, or the way to a new one. Everything that happens here is decided outside React. */
export default function DeviceControlScreen({ visible, intent, onClose }: PageProps<"deviceControl">) {
  const state = useSyncExternalStore(subscribeSheet, getSheet);
  const { connected, shownAdapter } = state;
  const insets = useSafeAreaInsets();

  // What `openSheet` returns is given to React as the cleanup, which runs when the page is hidden,
  // before another intent is opened, and on unmounting. `intent` is compared by identity, so a
  // caller that builds a new object on each render would open the sheet again each time.
  useEffect(() => (visible && !isWebPreview ? openSheet(intent) : undefined), [visible, intent]);
  // Returns `forgetSheet` without calling it: nothing happens on mounting, and the state is
  // dropped on unmounting, after the cleanup of the effect above. Hiding the page alone does not
  // drop it.
  useEffect(() => forgetSheet, []);

  // The changing key mounts `Content` anew when a device connects or is lost, which also resets
  // its scroll and keyboard state. Connecting and restoring share the key `wizard`, so moving
  // between them keeps the same view.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose}>
      <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <H5SecondaryHeader
          title={connected ? (shownAdapter?.name ?? "我的设备") : "设备管理"}
          eyebrow={connected ? "DEVICE CONTROL" : "DEVICE HUB"}
          onBack={onClose}
          trailing={
            connected ? (
              <Pressable
                role="button"
                aria-label="设备菜单"
                onPress={() => showDeviceMenu(state, actions)}
                style={({ pressed }) => [h5Styles.backArea, pressed && h5Styles.pressed]}
              >
                <View style={h5Styles.backButton}>
                  <Ellipsis size={19} color={Colors.text.primary} />
                </View>
              </Pressable>
            ) : undefined
          }
        />
        {/* Device and wizard each begin at their top. */}
        {isWebPreview ? <PreviewNote /> : null}
        {visible && !isWebPreview ? <Content key={connected ? "device" : "wizard"} state={state} /> : null}
      </View>
      <SheetsAbove state={state} />
    </AppModal>
  );
}

/**
 * Room kept below the content even without a keyboard. It is read when `Content` renders, after
 * the module has been loaded, so it may be declared down here.
 */
const BOTTOM = 80;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
});
