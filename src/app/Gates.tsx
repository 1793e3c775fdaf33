import { type ReactNode, useEffect, useState } from "react";
import { isWebPreview } from "@/core/buildSettings";
import { createLog } from "@/core/log";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { SafetyCardHost } from "@/features/talk/companion/SafetyCardHost";
import { subscribeAccountEntryMode } from "@/features/user/account/accountEntryMode";
import { logoutAccount } from "@/features/user/account/accountOperations";
import { type AuthGate, AuthGateContext } from "@/features/user/account/authGate";
import { confirmRemoval } from "@/features/user/account/confirmRemoval";
import { enterGuestMode, shouldShowLoginGate } from "@/features/user/account/entryGate";
import { LoginScreen } from "@/features/user/account/LoginScreen";
import { ensureApiSession } from "@/features/user/account/session";
import { joinSession } from "@/features/user/account/sessionHooks";
import { LegalConsentGate } from "@/features/user/legal/LegalConsentGate";
import { hasAcceptedCurrentLegal } from "@/features/user/legal/legalConsent";
import { tellOfCloudCopy } from "@/features/user/sync/cloudCopyNotice";
import { alert } from "@/platform/alert";
import { PageBoundary } from "@/ui";
import { closeAllLayers } from "@/ui/layers";
import { AppContent } from "./AppContent";
import { WebPreviewFrame } from "./webPreview";

type Gate = "loading" | "legal" | "login" | "app";

const log = createLog("gates");

/** Which gate stands after the legal documents; without an answer the login is the safe one. */
async function gateAfterLegal(): Promise<Gate> {
  try {
    return (await shouldShowLoginGate()) ? "login" : "app";
  } catch (failure) {
    log.warn("the entry could not be read", failure);
    return "login";
  }
}

const openSession = () => void ensureApiSession().catch((failure) => log.warn("no session yet", failure));

/** Who is new has nothing to lose, unless he brings nights along as a guest; his first one tells him (see wiring.ts). */
async function tellAtLogin(isNewUser: boolean): Promise<void> {
  if (!isNewUser || (await loadSleepNights()).length) await tellOfCloudCopy();
}

/** Whose session ends while he is in danger keeps the way to help before him. */
const WithHelp = ({ children }: { children: ReactNode }) => (
  <>
    {children}
    <PageBoundary name="safety card" visible>
      <SafetyCardHost isTalking={false} />
    </PageBoundary>
  </>
);

/** The way into the app: legal documents, then the login, then the app itself. */
export function Gates() {
  const [gate, setGate] = useState<Gate>(isWebPreview ? "app" : "loading");
  const [leaveApp] = useState(() => async () => {
    await closeAllLayers();
    setGate((current) => (current === "app" ? "login" : current));
  });
  const [authGate] = useState<AuthGate>(() => ({
    async logout() {
      await logoutAccount();
      await leaveApp();
    },
    openLogin: () => void leaveApp(),
  }));

  useEffect(() => {
    joinSession({ confirmRemoval });
    if (isWebPreview) return;
    let left = false;
    void hasAcceptedCurrentLegal().then(async (accepted) => {
      const next = accepted ? await gateAfterLegal() : "legal";
      if (!left) setGate(next);
    });
    // A user who is banned, or whose session ends inside the app, must not go on under an account that is gone.
    const release = subscribeAccountEntryMode((mode) => {
      if (mode === "pending") void leaveApp();
    });
    return () => {
      left = true;
      release();
    };
  }, [leaveApp]);

  async function enterAsGuest() {
    try {
      if (!(await enterGuestMode())) return;
    } catch (failure) {
      log.warn("guest entry failed", failure);
      alert("暂时无法进入游客模式", "本机账号数据尚未完成隔离，请重试。");
      return;
    }
    setGate("app");
    openSession();
  }

  switch (gate) {
    case "loading":
      return null;
    case "legal":
      return (
        <WithHelp key={gate}>
          <LegalConsentGate onAccepted={() => void gateAfterLegal().then(setGate)} />
        </WithHelp>
      );
    case "login":
      return (
        <WithHelp key={gate}>
          <LoginScreen
            onSuccess={async (isNewUser) => {
              await tellAtLogin(isNewUser).catch((failure) => log.warn("cloud copy not told", failure));
              setGate("app");
              openSession();
            }}
            onGuestEnter={enterAsGuest}
          />
        </WithHelp>
      );
    case "app":
      return (
        <WebPreviewFrame>
          <AuthGateContext.Provider value={authGate}>
            <AppContent />
          </AuthGateContext.Provider>
        </WebPreviewFrame>
      );
  }
}
