import { Button, type ButtonProps } from "@/ui";
import { useDeed } from "./useDeed";

interface Props extends Pick<ButtonProps, "variant" | "style"> {
  label: string;
  /** What the button says once the deed is done; without it, the deed may be done again. */
  doneLabel?: string;
  /** Whether the deed was done before. */
  isDone?: boolean;
  run: () => Promise<unknown>;
}

/** A button for what is done once. */
export function DeedButton({ label, doneLabel, isDone = false, run, variant = "secondary", style }: Props) {
  const [state, start] = useDeed(run);
  const isOver = isDone || state === "done";
  return (
    <Button
      label={(isOver && doneLabel) || label}
      loading={state === "running"}
      disabled={isOver}
      onPress={() => void start()}
      variant={variant}
      size="sm"
      style={style}
    />
  );
}
