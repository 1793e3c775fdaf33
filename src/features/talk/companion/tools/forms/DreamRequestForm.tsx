/*
 * Asks for a dream in free words and for one way to render it, then submits both as one request.
 * The tool's id selects the button, the options and the function that shapes the request. Text and
 * choice stay in the component until both are there and the button is pressed.
 */
import { useState } from "react";
import { Button, H5ChipGroup } from "@/ui";
import type { DreamRequest, ToolFormProps } from "../toolTypes";
import { ToolField } from "./ToolField";
import { ToolFrame } from "./ToolFrame";

interface Form {
  submit: string;
  options: readonly { value: string; label: string }[];
  /**
   * Puts the choice under the name that the tool's generator reads: "style" for the painter,
   * "genre" for the music box. Under the other name it would be passed over for the generator's
   * default.
   */
  request: (text: string, choice: string) => DreamRequest;
}

const FORMS: Readonly<Record<string, Form>> = {
  dream_painter: {
    submit: "描绘梦境",
    options: [
      { value: "oil", label: "油画" },
      { value: "watercolor", label: "水彩" },
      { value: "scifi", label: "科幻" },
      { value: "fantasy", label: "奇幻" },
    ],
    request: (text, style) => ({ text, style }),
  },
  dream_musicbox: {
    submit: "谱写旋律",
    options: [
      { value: "lullaby", label: "摇篮曲" },
      { value: "ambient", label: "氛围" },
      { value: "piano", label: "钢琴" },
      { value: "symphony", label: "交响" },
    ],
    request: (text, genre) => ({ text, genre }),
  },
};

/** A dream in the user's words, and how it should be told again. */
export function DreamRequestForm({ tool, onSubmit }: ToolFormProps) {
  const [text, setText] = useState("");
  const [choice, setChoice] = useState("");
  const form = FORMS[tool.id];
  if (!form) return null;
  // Blank text doesn't count, but trimming is only for this check: " 海 " is submitted with its
  // spaces.
  const isReady = text.trim() !== "" && choice !== "";
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      <ToolField value={text} onChangeText={setText} placeholder={tool.placeholder ?? "请输入..."} lines={3} />
      <H5ChipGroup options={form.options} value={choice} onChange={setChoice} />
      <Button label={form.submit} disabled={!isReady} onPress={() => onSubmit(form.request(text, choice))} fullWidth />
    </ToolFrame>
  );
}
