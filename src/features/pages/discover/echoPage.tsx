import type { PageProps } from "@/ui";
import { EchoSheet } from "./bottles/EchoSheet";
import { openBottleSheet } from "./requests";

/** What strangers answered to the user's bottles. */
export default function EchoPage(props: PageProps<"bottleEchoes">) {
  return <EchoSheet {...props} onOpenBottle={() => openBottleSheet("pick")} />;
}
