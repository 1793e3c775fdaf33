/*
 * Fits the shared code scanner to radars: it gets parseRadarMacFromQr as its reader and
 * onMacScanned as its onScanned, while visible and onClose pass through unchanged.
 */
import { CodeScanModal } from "@/features/nights/deviceKit/CodeScanModal";
import { parseRadarMacFromQr } from "./radarIds";

interface Props {
  visible: boolean;
  onClose: () => void;
  onMacScanned: (mac: string) => void;
}

/** Reads the radar's address from the code on its back. */
export const RadarMacScanModal = ({ onMacScanned, ...props }: Props) => (
  <CodeScanModal
    {...props}
    onScanned={onMacScanned}
    title="扫描雷达 MAC"
    hint="对准设备背面二维码，扫出的内容应为 MAC 地址"
    failure="未识别到有效 MAC，请对准设备背面二维码"
    read={parseRadarMacFromQr}
  />
);
