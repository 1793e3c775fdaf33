import { requireOptionalNativeModule } from "expo";

/** Which makers' device SDKs this build carries, as the build noted it. */
export const deviceSdkStack = (): unknown =>
  requireOptionalNativeModule<{ deviceSdkStack?: unknown }>("BuildInfoModule")?.deviceSdkStack;
