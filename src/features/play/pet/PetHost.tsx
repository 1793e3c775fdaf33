import { useEffect, useState } from "react";
import { createLateViews, useLateView } from "@/core/lateViews";

/** When Velmo comes: by then the first screen stands, and she has no part in the app's start. */
const LATE_MS = 3000;
const fetchPet = async () => (await import("./figure/VelmoPet")).default;
const views = createLateViews<Awaited<ReturnType<typeof fetchPet>>>("pet");

function Arrived({ activeTab }: { activeTab: string }) {
  const VelmoPet = useLateView(views, "pet", fetchPet);
  return VelmoPet ? <VelmoPet activeTab={activeTab} /> : null;
}

/** Stands once in the shell. */
export function PetHost({ activeTab }: { activeTab: string }) {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setDue, LATE_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return isDue ? <Arrived activeTab={activeTab} /> : null;
}
