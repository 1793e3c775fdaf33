import { openPage, type PageProps } from "@/ui";
import { NightAct } from "./NightAct";
import { actScriptOf } from "./script";

const script = actScriptOf("E01");

/** The bottle for what one couldn't say today, apart from the whole ritual. Its seed goes on to the garden. */
export default function SealBottleEvent({ visible, onClose }: PageProps<"sealBottle">) {
  function finish() {
    onClose();
    openPage("garden");
  }
  return <NightAct visible={visible} script={script} onClose={onClose} onFinished={finish} />;
}
