/*
 * Puts a page frame into a sliding modal, using one title for heading and accessible label, and
 * one handler for the frame's back action and the modal's close request.
 */
import type { ReactNode } from "react";
import { AppModal, PageFrame } from "@/ui";

interface Props {
  visible: boolean;
  onClose: () => void;
  eyebrow?: string;
  title: string;
  rows?: readonly ReactNode[];
  children?: ReactNode;
}

/** The window that all pages of dreams share. */
export const DreamPage = ({ visible, onClose, title, ...frame }: Props) => (
  <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={title}>
    <PageFrame close title={title} onBack={onClose} {...frame} />
  </AppModal>
);
