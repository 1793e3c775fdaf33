/*
 * Builds the shared overview from top to bottom: last night, the newest values, the family's own
 * measures, the last measurements, the sleep role and a hint at the next step. Each part checks
 * for itself whether it applies, so a device that isn't worn gets a shorter page and not a
 * different one. Nothing is stored here: presses set `activeTab` or `measureSheetVisible` through
 * `actions`, or follow the route of a metric, and the sheet redraws from the new state.
 */
import { StyleSheet, View } from "react-native";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { DeviceLastMeasurePills } from "@/features/nights/deviceKit/DeviceLastMeasurePills";
import { DeviceMetricGrid } from "@/features/nights/deviceKit/DeviceMetricGrid";
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { buildMetricItems, isMeasuredValue } from "@/features/nights/deviceKit/sensorCards";
import { deliversNights } from "@/features/nights/devices/userDevices";
import { SleepStructureCard } from "@/features/nights/sleepCharts/SleepStructureCard";
import { AppText, Button, Colors, H5SectionHeader, h5Styles, Pressable, Spacing, Typography, useLive } from "@/ui";
import type { ControlProps } from "../control/types";
import { describeNextStep, describeNoValues, isWorn, routeOfMetric, watchesSleep } from "./layoutRules";
import { SleepRole } from "./SleepRole";
import { type ShownNight, titleOfNight } from "./shownNight";

interface Props extends ControlProps {
  panels: DevicePanels;
  night: ShownNight | null;
  emptyHint: string;
  /** How old the values are. */
  age: string | null;
}

/**
 * Without a night the card gets zeros, no times and the hint as its text. It can still be pressed,
 * and so leads to the sleep tab either way.
 */
function LastNight({ night, emptyHint, onPress }: Pick<Props, "night" | "emptyHint"> & { onPress: () => void }) {
  const title = useLive(() => titleOfNight(night));
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => pressed && h5Styles.pressed}>
      <SleepStructureCard
        asleepMinutes={night?.asleepMinutes ?? 0}
        title={title}
        awakeMinutes={night?.awakeMinutes ?? 0}
        remMinutes={night?.remMinutes ?? 0}
        lightMinutes={night?.lightMinutes ?? 0}
        deepMinutes={night?.deepMinutes ?? 0}
        sleepStart={night?.start}
        sleepEnd={night?.end}
        emptyText={emptyHint}
      />
    </Pressable>
  );
}

/** The newest values; while there are none, why, and how to get some. */
function NewestValues({ state, actions, panels, age }: Omit<Props, "night" | "emptyHint">) {
  const { capabilities, sensorData, linkReady, dataLoading, measuring } = state;
  // An empty list means that there is no metric to show for this device, so the heading goes too.
  // Items without a measured value are another case, handled below.
  const items = buildMetricItems(capabilities, sensorData);
  if (!items.length) return null;
  const isMeasured = items.some(isMeasuredValue);
  // Values of an earlier run have no time; their label says so.
  const ageNote = age ? `更新于 ${age}` : sensorData.updatedAt;
  // One measured value is enough for the grid, even during loading. With none, the grid shows as
  // loading only before the link is ready. If `dataLoading` and `linkReady` are both true and
  // nothing is measured, the explanation below appears instead, so that a worn device can already
  // offer a measurement.
  if (isMeasured || (dataLoading && !linkReady)) {
    return (
      <View>
        <H5SectionHeader title="健康快照" subtitle={isMeasured ? ageNote : undefined} />
        <DeviceMetricGrid
          items={items}
          loading={!isMeasured}
          highlightCapability={state.ecgFocused ? DeviceCapability.ECG : undefined}
          canNavigateMetric={(card) => routeOfMetric(card, panels) !== null}
          onPressMetric={(card) => routeOfMetric(card, panels)?.(actions)}
        />
      </View>
    );
  }
  // Measuring needs a worn device with a ready link. The button goes away while a measurement
  // runs, and pressing it only opens the sheet in which one is chosen.
  const canMeasure = isWorn(state) && linkReady;
  return (
    <View>
      <H5SectionHeader title="健康快照" />
      <View style={styles.none}>
        <AppText style={styles.quiet}>{describeNoValues(state)}</AppText>
        {canMeasure && !measuring ? (
          <Button
            label="开始测量"
            variant="secondary"
            size="sm"
            onPress={() => actions.set({ measureSheetVisible: true })}
          />
        ) : null}
      </View>
    </View>
  );
}

/** Last night and the newest values first. */
export function OverviewTab(props: Props) {
  const { state, actions, panels, night, emptyHint } = props;
  const { Measures } = panels;
  // Null for a device that isn't worn, which leaves out the last line of the page.
  const nextStep = isWorn(state) ? describeNextStep(state, panels) : null;
  // The night needs a worn device that watches sleep, but the role asks only whether the adapter
  // delivers nights, so a device that isn't worn can show the role without the night. The role is
  // tested against null because false is a valid answer: in the list, but not the main one.
  return (
    <>
      {isWorn(state) && watchesSleep(state) ? (
        <LastNight night={night} emptyHint={emptyHint} onPress={() => actions.set({ activeTab: "sleep" })} />
      ) : null}
      <NewestValues {...props} />
      {Measures ? <Measures state={state} actions={actions} /> : null}
      {isWorn(state) ? (
        <DeviceLastMeasurePills sensor={state.sensorData} updatedAt={props.age ?? state.sensorData.updatedAt} />
      ) : null}
      {state.shownAdapter &&
      deliversNights({ adapterId: state.shownAdapter.id }) &&
      state.isPrimarySleepDevice !== null ? (
        <SleepRole isMain={state.isPrimarySleepDevice} />
      ) : null}
      {nextStep ? <AppText style={styles.quiet}>{nextStep}</AppText> : null}
    </>
  );
}

const styles = StyleSheet.create({
  none: { alignItems: "flex-start", gap: Spacing.md },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
