import type { CbtiNightStatus } from "@/features/mind/cbti/types";

/** What the night screen knows of one night. */
export interface NightView {
  nightDate: string;
  status: CbtiNightStatus | null;
  isUp: boolean;
  /** What the last button said; from then on it stands for what the bed tells. */
  said: string | null;
}

export const newNight = (nightDate: string): NightView => ({ nightDate, status: null, isUp: false, said: null });

export const getUp = (view: NightView): NightView => ({
  ...view,
  isUp: true,
  said: "这一步做对了。找个暗一点的地方做点无聊的事，眼皮发沉再回去。",
});

export const goBack = (view: NightView): NightView => ({
  ...view,
  isUp: false,
  said: "好，困了就回去。躺下后如果又清醒了，再起来就好。",
});

/** The user's own button counts for more than the bed. */
export function watch(view: NightView, status: CbtiNightStatus): NightView {
  const { userOutByButton, state } = status;
  const isUp = userOutByButton || state === "out_of_bed" || (state !== "in_bed" && view.isUp);
  return { ...view, status, isUp };
}

export function lineOf({ said, status, isUp }: NightView): string | null {
  if (said || !status?.source) return said;
  if (!status.source.fresh) return "床边设备这会儿没连上，用下面的按钮记就好。";
  return status.state === "in_bed" && !isUp ? "看起来你还躺着。醒着躺久了，不如先起来坐一会儿。" : null;
}
