/*
 * Chooses and runs the form of an open tool card. A tool whose form is an object gets
 * StandardForm, which is built from that description; one whose form is a function gets the Form
 * of the view that useToolView returns. StandardForm keeps text and choice in its own state, lets
 * useKeptForm hand them to onFill while they change, and gives both to onSubmit when the button is
 * pressed.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { asText } from "@/core/read";
import { AppText, Button, Colors, H5ChipGroup, Spacing, Typography } from "@/ui";
import type { CreativeTool, ToolForm, ToolFormProps } from "../toolTypes";
import { useToolView } from "../toolViews";
import { OptionGrid } from "./OptionGrid";
import { ToolField } from "./ToolField";
import { ToolFrame } from "./ToolFrame";
import { useKeptForm } from "./useKeptForm";

const Status = ({ figures }: { figures: NonNullable<ToolForm["status"]> }) => (
  <View style={styles.status}>
    {Object.entries(figures).map(([label, value]) => (
      <AppText key={label} style={styles.label}>
        {label} <AppText style={styles.value}>{value}</AppText>/100
      </AppText>
    ))}
  </View>
);

function StandardForm({ tool, form, asked, onFill, onSubmit }: ToolFormProps & { form: ToolForm }) {
  const { submit, asksText, options, ownChoice, status } = form;
  // What was asked for only seeds the state at the first render; a later change of asked does not
  // reach the fields. A choice found among the options preselects that option, and one that is not
  // found becomes the user's own wording.
  const known = asText(asked?.choice) ?? "";
  const isOffered = options?.some(({ key }) => key === known);
  const [text, setText] = useState(asText(asked?.text) ?? "");
  const [chosen, setChosen] = useState(isOffered ? known : "");
  const [own, setOwn] = useState(isOffered ? "" : known);
  // A chosen option wins over own words, which count only while chosen is empty. Own words made of
  // spaces give "", but others go out untrimmed: " sea " stays " sea ".
  const choice = chosen || (own.trim() && own);
  useKeptForm({ text, choice }, onFill);
  // Each half is required only if the form has that part, so a form with neither options nor text
  // is ready at once.
  const isReady = (!options || choice !== "") && (!asksText || text.trim() !== "");
  return (
    <ToolFrame tool={tool} desc={status ? undefined : tool.desc}>
      {status ? <Status figures={status} /> : null}
      {asksText ? (
        <ToolField value={text} onChangeText={setText} placeholder={tool.placeholder ?? "请输入..."} lines={3} />
      ) : null}
      {options && asksText ? (
        <H5ChipGroup
          options={options.map(({ key, label }) => ({ value: key, label }))}
          value={chosen}
          onChange={setChosen}
        />
      ) : null}
      {options && !asksText ? (
        <OptionGrid label={tool.name} options={options} value={chosen} onChange={setChosen} />
      ) : null}
      {ownChoice ? <ToolField value={own} onChangeText={setOwn} placeholder={ownChoice} /> : null}
      <Button label={submit} disabled={!isReady} onPress={() => onSubmit({ text, choice })} fullWidth />
    </ToolFrame>
  );
}

/** The form of an open card. */
export function ToolInput({ tool, ...form }: { tool: CreativeTool } & Omit<ToolFormProps, "tool">) {
  // Called ahead of the branch, even for tools that end up with StandardForm, because hooks must
  // run in the same order at each render.
  const view = useToolView(tool);
  if (typeof tool.form !== "function") return <StandardForm tool={tool} form={tool.form} {...form} />;
  // As long as there is no view, the card shows nothing.
  return view ? <view.Form tool={tool} {...form} /> : null;
}

const styles = StyleSheet.create({
  status: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xl },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
});
