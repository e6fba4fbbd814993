import { useEffect, useState } from "react";

import { editLeaseStore, type EditLease } from "#store/edit-lease.ts";
import { useSelected } from "#store/use-selected.ts";

const TRANSIENT_DELAY_MS = 400;

/** The lease that the window shows. One for a single request is mostly over before it would be worth a flicker. */
export function useVisibleAgentLease(): EditLease | null {
  const lease = useSelected(editLeaseStore, (state) => state.lease);
  const [lastingId, setLastingId] = useState<string | null>(null);
  const transientId = lease?.transient ? lease.id : null;
  useEffect(() => {
    if (transientId === null) return;
    const timer = setTimeout(() => setLastingId(transientId), TRANSIENT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [transientId]);
  return transientId === null || transientId === lastingId ? lease : null;
}
