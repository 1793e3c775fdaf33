/*
 * Holds the company data, filing numbers and version labels that the legal texts and screens show.
 * Expo puts `EXPO_PUBLIC_` values in at build time, which needs each name written out in full.
 * `??` falls back for a missing setting, while an empty one stays empty.
 */
import { version } from "../../../../app.version.json";

/** What differs from one operating company to the next is a setting of the build. */
export const COMPANY_NAME = process.env.EXPO_PUBLIC_COMPANY_NAME ?? "Velmo 运营公司";
export const COMPANY_ADDRESS = process.env.EXPO_PUBLIC_COMPANY_ADDRESS ?? "中国大陆";
export const COMPANY_PHONE = process.env.EXPO_PUBLIC_COMPANY_PHONE ?? "400-000-0000";
export const COMPANY_WEBSITE = process.env.EXPO_PUBLIC_COMPANY_WEBSITE ?? "https://velmo.example";
export const COMPANY_API_HOST = process.env.EXPO_PUBLIC_COMPANY_API_HOST ?? "https://api.velmo.example";
/**
 * Follows the website setting unless it has its own, and so does the agreement below.
 */
export const PRIVACY_POLICY_URL = process.env.EXPO_PUBLIC_PRIVACY_POLICY_URL ?? `${COMPANY_WEBSITE}/privacy`;
export const USER_AGREEMENT_URL = process.env.EXPO_PUBLIC_USER_AGREEMENT_URL ?? `${COMPANY_WEBSITE}/terms`;
export const BEIAN_QUERY_URL = process.env.EXPO_PUBLIC_BEIAN_QUERY_URL ?? "https://beian.miit.gov.cn/";
export const WEBSITE_ICP_NUMBER = process.env.EXPO_PUBLIC_WEBSITE_ICP_NUMBER ?? "网站备案号待填写";
/** Blank while the app's filing is pending. */
export const APP_ICP_NUMBER = process.env.EXPO_PUBLIC_APP_ICP_NUMBER ?? "";

export const APP_DISPLAY_NAME = "CorvanVelmo";
/**
 * Raising this makes every stored consent outdated, so users are asked again.
 */
export const LEGAL_DOC_VERSION = "V1.5";
export const LEGAL_EFFECTIVE_DATE = "2026年9月20日";
export const APP_VERSION_LABEL = `v${version}`;

export const hasAppIcpNumber = (): boolean => APP_ICP_NUMBER.trim() !== "";
/**
 * `||` is needed here: a number of blanks trims to "" and must give way to the website's.
 */
export const primaryFilingNumber = (): string => APP_ICP_NUMBER.trim() || WEBSITE_ICP_NUMBER;
export const primaryFilingCaption = (): string =>
  hasAppIcpNumber() ? `App 备案号；网站备案 ${WEBSITE_ICP_NUMBER}` : "网站备案号（App 备案申请中），点击可查询";
