import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";

/** Whether another writer's lease refuses an edit; the user is told so. */
export function refusedByLease(): boolean {
  const refused = leaseBlocksEdits();
  if (refused) notify(leaseBusyMessage(), "warning");
  return refused;
}
