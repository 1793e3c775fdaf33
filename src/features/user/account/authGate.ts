import { createContext, useContext } from "react";

/** How a screen inside the app leaves it: by logging out, or for the login screen with its session kept. */
export interface AuthGate {
  logout(): Promise<void>;
  openLogin(): void;
}

export const AuthGateContext = createContext<AuthGate>({ logout: async () => {}, openLogin: () => {} });

export const useAuthGate = (): AuthGate => useContext(AuthGateContext);
