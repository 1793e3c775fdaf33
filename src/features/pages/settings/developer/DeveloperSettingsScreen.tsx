import { useEffect, useState } from "react";
import { AppModal, PageFrame, type PageProps } from "@/ui";
import { DevSectionRows } from "./DevSectionRows";
import { type DevSettings, readDevSettings } from "./devSettings";
import { DEV_SECTIONS } from "./sections";

/** The developer's page lies above all that it steers: a page of its own, so that the settings open without it. */
export default function DeveloperSettingsScreen({ visible, onClose }: PageProps<"developer">) {
  const [settings, setSettings] = useState<DevSettings | null>(null);
  const refresh = () => readDevSettings().then(setSettings);
  useEffect(() => {
    if (visible) void readDevSettings().then(setSettings);
  }, [visible]);
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose}>
      <PageFrame eyebrow="内部工具" title="开发者选项" onBack={onClose}>
        {settings
          ? DEV_SECTIONS.map(({ title, rows }) => (
              <DevSectionRows key={title} title={title} rows={rows(settings)} onDone={refresh} />
            ))
          : null}
      </PageFrame>
    </AppModal>
  );
}
