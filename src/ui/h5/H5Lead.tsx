import { AppText } from "../reading/AppText";
import { joinFigures } from "../reading/clauses";
import { h5Styles } from "./styles";

/** As in "总时长比前晚少 37 分钟"; what is shorter fits on one line, and what has a comma fills its lines by itself. */
const ENDS_ON_FIGURE = /^(?=.{10})([^，。；]+?) (\d[^\s，。；]*(?: [^\s，。；]{1,4})?(?: \d+ [^\s，。；]{1,4})?。?)$/;
/** Longer ones would fill half a small screen. */
const MOST_LARGE = 16;

/** The one sentence that a page begins with. A figure at its end isn't torn apart: it gets a line of its own. */
export const H5Lead = ({ children }: { children: string }) => (
  <AppText keepsClauses role="heading" style={children.length > MOST_LARGE ? h5Styles.longLead : h5Styles.lead}>
    {joinFigures(children.replace(ENDS_ON_FIGURE, "$1\n$2"))}
  </AppText>
);
