export { RadarBleLivePanel } from "./ui/RadarBleLivePanel";
export { RadarSleepReportSheet } from "./ui/RadarSleepReportSheet";
export { RadarStatusPanel } from "./ui/RadarStatusPanel";
export { RadarLocalNightSheet } from "./watch/RadarLocalNightSheet";
