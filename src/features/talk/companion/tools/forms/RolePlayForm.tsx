/*
 * Lets the user pick a known role or type the name of another, and submits a single string for
 * either. The list of roles is built once from roleData, with the role's id as the key.
 */
import { useState } from "react";
import { roleData } from "@/features/mind/velmo/content/roleData";
import { Button } from "@/ui";
import type { ToolFormProps } from "../toolTypes";
import { OptionGrid } from "./OptionGrid";
import { ToolField } from "./ToolField";
import { ToolFrame } from "./ToolFrame";

/** The roles borrow the icons of the tools. */
const ICONS: Readonly<Record<string, string>> = {
  space: "dream_recorder",
  diver: "dream_interpret",
  forest: "bedtime_story",
  scholar: "bedtime_ritual",
  courier: "reverse_alarm",
  pirate: "sleep_rpg",
  cloud: "meditation",
};

/**
 * A role without an entry in ICONS still gets a picture, that of "dream_archive".
 */
const ROLES = Object.values(roleData).map(({ id, name }) => ({
  key: id,
  label: name,
  icon: ICONS[id] ?? "dream_archive",
}));

export function RolePlayForm({ tool, onSubmit }: ToolFormProps) {
  const [role, setRole] = useState<string | null>(null);
  const [ownRole, setOwnRole] = useState("");
  // A picked role wins over a typed name: with "diver" picked and "猫" typed, "diver" is sent. The
  // typed name is used only while role is null; it must not be blank, and is sent as typed.
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      <OptionGrid label={tool.name} options={ROLES} value={role} onChange={setRole} />
      <ToolField value={ownRole} onChangeText={setOwnRole} placeholder="或自定义角色名..." />
      <Button
        label="开始入戏"
        disabled={!role && ownRole.trim() === ""}
        onPress={() => onSubmit(role ?? ownRole)}
        fullWidth
      />
    </ToolFrame>
  );
}
