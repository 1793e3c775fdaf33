import { CodeScanModal } from "@/features/nights/deviceKit/CodeScanModal";
import { parseIotSnFromQr } from "./serialNumbers";

export interface ScannerProps {
  visible: boolean;
  onClose: () => void;
  onScanned: (sn: string) => void;
}

/** Reads the serial number from the code on a bed. */
export const IotSnScanModal = (props: ScannerProps) => (
  <CodeScanModal
    {...props}
    title="扫描设备 SN"
    hint="对准机身二维码，扫出的内容应为设备序列号"
    failure="未识别到有效 SN，请对准机身二维码"
    read={parseIotSnFromQr}
  />
);
