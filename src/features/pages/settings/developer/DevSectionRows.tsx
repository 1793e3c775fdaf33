/*
 * Draws one section of the developer's page and runs the work of its rows. A press either opens
 * the row's menu, whose picked id becomes the choice, or runs the row directly; a switch runs it
 * on change. All of these go through `run`, which lets one row of the section work at a time. When
 * the work ends, the settings are refreshed first, then the outcome or a failure is told, and last
 * the section is released.
 */
import { useRef, useState } from "react";
import { View } from "react-native";
import { alert } from "@/platform/alert";
import { AppSheet, AppSwitch, BusyRow, H5HubRow, H5SectionHeader, ListRow, settingsStyles, showToast } from "@/ui";
import type { DevRow, Menu } from "./table";

interface Props {
  title: string;
  rows: readonly DevRow[];
  /** A row's work has ended: something may have changed. */
  onDone: () => Promise<void>;
}

/** Does one thing at a time: quick taps would write over each other. Another section waits for nobody. */
function useActs(onDone: Props["onDone"]) {
  const [busy, setBusy] = useState("");
  // State changes only with the next render, so two quick taps would both see it idle; the ref
  // blocks the second at once.
  const isBusy = useRef(false);
  function run({ title, act }: DevRow, choice = "") {
    if (isBusy.current) return;
    isBusy.current = true;
    setBusy(title);
    // `finally` waits for the promise of onDone, so the rows show the new state before a dialog
    // covers them. An undefined outcome says nothing, and a rejection ends in the toast.
    void act(choice)
      .finally(onDone)
      .then(
        (outcome) => outcome && alert(...outcome),
        () => showToast("没有保存成功，请再试一次"),
      )
      .finally(() => {
        // Runs after success and failure alike; without it one failed row would block the section
        // for good.
        isBusy.current = false;
        setBusy("");
      });
  }
  return { busy, run };
}

interface MenuSheetProps {
  menu: Menu;
  visible: boolean;
  onClose: () => void;
  onPick: (id: string) => void;
}

const MenuSheet = ({ menu: { title, subtitle, groups }, visible, onClose, onPick }: MenuSheetProps) => (
  <AppSheet visible={visible} onClose={onClose} title={title} subtitle={subtitle}>
    {groups.map((group) => (
      <View key={group.title}>
        <H5SectionHeader title={group.title} />
        {group.options.map(({ id, label }) => (
          <ListRow key={id} label={label} onPress={() => onPick(id)} />
        ))}
      </View>
    ))}
  </AppSheet>
);

export function DevSectionRows({ title, rows, onDone }: Props) {
  const { busy, run } = useActs(onDone);
  const [asking, setAsking] = useState("");

  function rightOf(row: DevRow) {
    // Compares with undefined because false is a switch that stands off. The switch's new value
    // isn't used: the row's `act` works out the flip from the settings it was built with.
    if (row.isOn !== undefined) return <AppSwitch label={row.title} value={row.isOn} onChange={() => run(row)} />;
    // `busy` holds a title, as do the keys and `asking`, so titles must differ within a section.
    return row.working && busy === row.title ? <BusyRow text={row.working} /> : undefined;
  }
  return (
    <>
      <H5SectionHeader title={title} />
      <View style={settingsStyles.stack}>
        {rows.map((row) => {
          const { Icon, caption, destructive, isOn, menu } = row;
          const press = () => (menu ? setAsking(row.title) : run(row));
          return (
            <H5HubRow
              key={row.title}
              {...{ Icon, title: row.title, caption, destructive }}
              onPress={isOn === undefined ? press : undefined}
              right={rightOf(row)}
            />
          );
        })}
      </View>
      {rows.map((row) =>
        row.menu ? (
          <MenuSheet
            key={row.title}
            menu={row.menu}
            visible={asking === row.title}
            onClose={() => setAsking("")}
            onPick={(id) => {
              // The sheet is closed before the work starts, so it doesn't stay open over the busy
              // row or the outcome.
              setAsking("");
              run(row, id);
            }}
          />
        ) : null,
      )}
    </>
  );
}
