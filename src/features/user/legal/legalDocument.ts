/*
 * Defines the blocks of which a legal document is made, the small builders that the texts are
 * written with, and the lines that both may quote from the constants. The texts are plain data;
 * drawing them is left to the screen.
 */
import {
  APP_ICP_NUMBER,
  COMPANY_NAME,
  hasAppIcpNumber,
  LEGAL_DOC_VERSION,
  LEGAL_EFFECTIVE_DATE,
  PRIVACY_POLICY_URL,
  WEBSITE_ICP_NUMBER,
} from "./legalConstants";

export type LegalDocumentId = "privacy" | "terms";

/**
 * `type` decides which other fields exist. A heading without `level` is a main one.
 */
export type LegalBlock =
  | { type: "heading"; text: string; level?: 3 }
  | { type: "paragraph"; text: string; emphasis?: boolean }
  | { type: "list"; items: readonly string[] }
  | { type: "table"; headers: readonly string[]; rows: readonly (readonly string[])[] };

export interface LegalDocument {
  id: LegalDocumentId;
  title: string;
  meta: string;
  /**
   * The document offered at the end of this one.
   */
  relatedId: LegalDocumentId;
  relatedLabel: string;
  blocks: readonly LegalBlock[];
}

export const LEGAL_META = `运营主体：${COMPANY_NAME} · 生效日期：${LEGAL_EFFECTIVE_DATE} · 版本：${LEGAL_DOC_VERSION}`;

export const heading = (text: string): LegalBlock => ({ type: "heading", text });
export const subheading = (text: string): LegalBlock => ({ type: "heading", text, level: 3 });
export const paragraph = (text: string): LegalBlock => ({ type: "paragraph", text });
export const notice = (text: string): LegalBlock => ({ type: "paragraph", text, emphasis: true });
export const list = (...items: string[]): LegalBlock => ({ type: "list", items });

/**
 * Put together once on loading; without an app number the second line says that it is pending.
 */
export const FILING_LINES = [
  `网站备案号：${WEBSITE_ICP_NUMBER}`,
  hasAppIcpNumber() ? `App 备案号：${APP_ICP_NUMBER.trim()}` : "App 备案号：申请中，取得后将在「设置 - 关于」中公示",
  `隐私政策网页：${PRIVACY_POLICY_URL}`,
];
