/*
 * Puts together the shared page of an open device: the hero card, quick actions and notes for worn
 * devices, the tab bar, and the content of one tab. `HubLayout` reads the stored nights, the age
 * of the values and the oxygen advice once and hands them down, so that the parts agree with each
 * other. A family's panels replace the overview or fill the trends and workout tabs; sleep and
 * settings are drawn by the shared components. User input leaves through `actions`, and the page
 * comes back with a new `state`.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { DeviceHeroCard } from "@/features/nights/deviceKit/DeviceHeroCard";
import { DeviceHubTabs } from "@/features/nights/deviceKit/DeviceHubTabs";
import { DeviceQuickActions } from "@/features/nights/deviceKit/DeviceQuickActions";
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { MeasureNote } from "@/features/nights/deviceKit/MeasureNote";
import { useNightsKept } from "@/features/nights/deviceKit/useNightsKept";
import { useValueAge } from "@/features/nights/deviceKit/valueAge";
import { isOmeRadarAdapter, isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { adviseOnOxygen } from "@/features/nights/devices/lowOxygen";
import { AppText, Button, Colors, openPage, Spacing, Typography, useLive } from "@/ui";
import type { ControlProps } from "../control/types";
import { DeviceSleepPanel } from "./DeviceSleepPanel";
import {
  buildQuickActions,
  describeMissingNight,
  describeRadarLink,
  describeWait,
  findHiddenTabs,
  isRadarByBluetooth,
  isWorn,
} from "./layoutRules";
import { OverviewTab } from "./OverviewTab";
import { SettingsTab } from "./SettingsTab";
import { resolveShownNight } from "./shownNight";
import { useDeviceNights } from "./useDeviceNights";

interface Props extends ControlProps {
  panels: DevicePanels;
}

/** Which device it is, how its link stands, and how to mend it. */
function Hero({ state, actions, age }: ControlProps & { age: string | null }) {
  // The link has three cases: ready, failed with a `linkProblem`, or waiting, which is neither of
  // the two. Waiting shows a spinner and the steps, a failure offers the retry button, and a ready
  // link shows the firmware and the age of the values.
  const { shownAdapter, device, linkReady, linkProblem, isReached } = state;
  const { online, dataSource } = state.sensorData.extra ?? {};
  const radar = isRadarByBluetooth(state) ? describeRadarLink(state) : null;
  const isWaiting = !linkReady && linkProblem === null;
  const isBed = isQelMqttAdapter(device.id);
  // A bed that sends nothing: commands go to the cloud all the same. A radar in the cloud is told to be off, or unknown.
  const isUnknown = isOmeRadarAdapter(device.id) && !radar && dataSource === undefined;
  // Only an explicit 0 in `online` means silence; a missing value doesn't, as most of `extra` may
  // be absent. The radar is the exception: by cloud, without a `dataSource`, it counts as silent.
  const isSilent = (isBed && !device.connected) || online === 0 || isUnknown;
  // The first cause wins, since the later ones may merely follow from it. With no link problem,
  // `isReached` false and `online` 0, the label is "网络没连上" and not "未收到上报". A radar read by
  // Bluetooth puts its own label over all of these.
  const problem = linkProblem ? "未连接" : !isReached ? "网络没连上" : isSilent ? "未收到上报" : undefined;
  const retry = <Button label="重试" size="sm" variant="secondary" onPress={actions.checkLinkAgain} />;
  return (
    <DeviceHeroCard
      deviceName={shownAdapter?.name ?? "已连接设备"}
      adapterId={shownAdapter?.id ?? ""}
      macSuffix={device.mac}
      firmwareVersion={linkReady ? device.firmwareVersion : undefined}
      battery={device.battery}
      batteryPending={state.dataLoading}
      ringReady={linkReady && !isSilent && isReached}
      dataLoading={state.dataLoading}
      bandSyncing={state.bandSyncing}
      lastSyncLabel={linkReady ? age && `同步 ${age}` : (linkProblem ?? describeWait(state))}
      hideBattery={isWaiting || isBed || isOmeRadarAdapter(device.id)}
      hideSteps={!isWaiting}
      statusLabelOverride={radar?.label ?? problem}
      stepsOverride={radar?.steps}
      trailing={isWaiting ? <ActivityIndicator size="small" color={Colors.brand.primaryLight} /> : linkProblem && retry}
    />
  );
}

/** The page of an open device. What only its family has comes from that family's feature; without it the page is whole. */
export function HubLayout({ state, actions, panels }: Props) {
  const { shownAdapter, device, sensorData, sleepSyncing } = state;
  // Null until the nights are read, then a list with the newest last, which is why `at(-1)` below
  // picks the night to show. For an unread or empty list that gives undefined, and
  // `resolveShownNight` has only the sensor data to go by.
  const nights = useDeviceNights({ adapterId: shownAdapter?.id ?? "", deviceId: device.mac }, sleepSyncing);
  const isKept = useNightsKept();
  const age = useValueAge(sensorData);
  const lowOxygen = useLive(() => adviseOnOxygen(sensorData.spo2, sensorData.updatedAtMs));
  const night = resolveShownNight(nights?.at(-1), sensorData);
  const emptyHint = describeMissingNight(state, { isRead: nights !== null, isKept });
  const hiddenTabs = findHiddenTabs(state, panels);
  // The tab in the state may be hidden for this device. It is replaced for drawing only and the
  // state keeps it, so if "trends" is hidden the overview shows, and "trends" returns once it is
  // no longer hidden.
  const tab = hiddenTabs.includes(state.activeTab) ? "overview" : state.activeTab;
  const page = { state, actions, panels };
  const { Overview, Trends, Workout } = panels;

  // Works on `tab`, not on `state.activeTab`, so a hidden tab is never drawn. A family's
  // `Overview` takes the place of the whole shared one, and so gets neither the night nor the
  // hint. `Trends` and `Workout` have no shared substitute: without a panel the content stays
  // blank.
  function content() {
    switch (tab) {
      case "overview":
        if (Overview) return <Overview state={state} actions={actions} />;
        return <OverviewTab {...page} night={night} emptyHint={emptyHint} age={age} />;
      case "trends":
        return Trends && <Trends state={state} actions={actions} />;
      case "sleep":
        return (
          <DeviceSleepPanel
            night={night}
            nights={nights}
            isPrimarySleepDevice={state.isPrimarySleepDevice}
            sleepSyncing={sleepSyncing}
            emptyHint={emptyHint}
            isOld={sensorData.extra?.sleepSyncStatus === "no_data"}
            isTurnedOff={!isKept}
            onTurnOn={() => openPage("deviceConsent")}
          />
        );
      case "workout":
        return Workout && <Workout state={state} actions={actions} />;
      case "settings":
        return <SettingsTab {...page} />;
    }
  }

  // The oxygen advice is left out when the measurement's result already contains the same text, so
  // the user doesn't read it twice. Like the quick actions it is for worn devices alone.
  return (
    <View style={styles.page}>
      <Hero state={state} actions={actions} age={age} />
      {isWorn(state) ? (
        <>
          <DeviceQuickActions actions={buildQuickActions(page, panels)} />
          <MeasureNote measuring={state.measuring} result={state.measureResult} />
          {lowOxygen && !state.measureResult?.includes(lowOxygen) ? (
            <AppText style={styles.advice}>{lowOxygen}</AppText>
          ) : null}
        </>
      ) : null}
      <DeviceHubTabs active={tab} hiddenTabs={hiddenTabs} onChange={(activeTab) => actions.set({ activeTab })} />
      {content()}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.xl },
  advice: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
