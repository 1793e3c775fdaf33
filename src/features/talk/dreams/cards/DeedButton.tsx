import { Button, type ButtonProps } from "@/ui";
import { useDeed } from "./useDeed";

interface Props extends Pick<ButtonProps, "variant" | "style"> {
  label: string;
  /** What it says once it is done; without it, it may be done again. */
  doneLabel?: string;
  /** It was done before. */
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
