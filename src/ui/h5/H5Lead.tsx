import { AppText } from "../reading/AppText";
import { h5Styles } from "./styles";

/** As in "总时长比前晚少 37 分钟"; what is shorter fits on one line, and what has a comma fills its lines by itself. */
const ENDS_ON_FIGURE = /^(?=.{10})([^，。；]+?) (\d[^\s，。；]*(?: [^\s，。；]{1,4})?(?: \d+ [^\s，。；]{1,4})?。?)$/;
/** Longer ones would fill half a small screen. */
const MOST_LARGE = 16;
/** "07:00 起床" stays on one line. */
const AFTER_FIGURE = /(\d) (?=\D)/g;

/** The one sentence that a page begins with. A figure at its end isn't torn apart: it gets a line of its own. */
export const H5Lead = ({ children }: { children: string }) => (
  <AppText role="heading" style={children.length > MOST_LARGE ? h5Styles.longLead : h5Styles.lead}>
    {children.replace(ENDS_ON_FIGURE, "$1\n$2").replace(AFTER_FIGURE, "$1\u00A0")}
  </AppText>
);
