/*
 * Picks the form that belongs to a tool's id and hands it the props unchanged. Each form collects
 * its own input and ends in a call of onSubmit, whose payload differs by tool: a key, a text with
 * a choice, or the choice of a practice.
 */
import type { ComponentType } from "react";
import { MeditationToolCard } from "../meditation/MeditationToolCard";
import { ChoiceForm } from "./forms/ChoiceForm";
import { DreamRequestForm } from "./forms/DreamRequestForm";
import { DreamSwapForm, ReverseAlarmForm } from "./forms/PlainForms";
import { RolePlayForm } from "./forms/RolePlayForm";
import { ToolSurface } from "./forms/ToolFrame";
import type { ToolFormProps } from "./toolTypes";

/**
 * The practice card's onStart is onSubmit itself, so its choice becomes the payload without any
 * change.
 */
const MeditationForm = ({ tool, onSubmit }: ToolFormProps) => (
  <ToolSurface>
    <MeditationToolCard title={tool.name} fallbackDesc={tool.desc} onStart={onSubmit} />
  </ToolSurface>
);

/**
 * Forms shared by several tools look up their labels and options by the same id. A new id for
 * ChoiceForm or DreamRequestForm therefore needs an entry there too, or the form draws nothing.
 */
const FORMS: Readonly<Record<string, ComponentType<ToolFormProps>>> = {
  sleep_rpg: ChoiceForm,
  sleep_prophet: ChoiceForm,
  bedtime_ritual: ChoiceForm,
  sleep_doppelganger: ChoiceForm,
  dream_painter: DreamRequestForm,
  dream_musicbox: DreamRequestForm,
  dream_swap: DreamSwapForm,
  role_play: RolePlayForm,
  reverse_alarm: ReverseAlarmForm,
  meditation: MeditationForm,
};

/** The form of an open card; what it is filled with lives as long as it is seen. */
export function ToolInput(props: ToolFormProps) {
  const Form = FORMS[props.tool.id];
  return Form ? <Form {...props} /> : null;
}
