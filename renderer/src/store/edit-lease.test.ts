/*
 * Checks that the edit lease has one holder at a time, that a stop request reaches the holder
 * once, and that only the holder's own work gets past the blocks on edits and commands.
 */
import { afterEach, expect, it, vi } from "vitest";

import {
  acquireLease,
  commandsBlocked,
  currentLease,
  leaseBlocksEdits,
  leaseBusyMessage,
  releaseLease,
  requestLeaseStop,
  runAsLeaseHolder,
  runUnderLease,
} from "#store/edit-lease.ts";

/**
 * Takes the running count out of an id: "lease-3-abc" gives 3.
 */
const number = (id = ""): number => Number(id.split("-")[1]);
const assistant = { holder: "assistant", label: "Assistant" } as const;

// The lease lives in module state, so one left over would make the next test's `acquireLease`
// answer null. An empty id matches no lease.
afterEach(() => releaseLease(currentLease()?.id ?? ""));

it("gives the lease to one writer at a time", () => {
  const first = acquireLease(assistant);
  expect(acquireLease({ holder: "external", label: "Robot" })).toBeNull();
  expect(leaseBusyMessage()).toBe("The assistant is working on the model. Stop it to edit.");

  releaseLease(first?.id ?? "");
  expect([leaseBlocksEdits(), leaseBusyMessage()]).toEqual([false, ""]);
  const second = acquireLease({ holder: "external", label: "Robot", transient: true });
  expect(number(second?.id)).toBe(number(first?.id) + 1);
  // A late release with the first id must not end the second lease.
  releaseLease(first?.id ?? "");
  expect(currentLease()).toBe(second);
  expect(leaseBusyMessage()).toBe("Robot is working on the model. Stop it to edit.");
});

it("asks the holder to stop once", () => {
  const onStop = vi.fn<() => void>();
  acquireLease({ ...assistant, onStop });
  requestLeaseStop();
  requestLeaseStop();
  expect(onStop).toHaveBeenCalledTimes(1);
  expect(currentLease()?.stopping).toBe(true);
});

it("refuses edits except those of the holder's own work, whether it succeeds or fails", async () => {
  const id = acquireLease(assistant)?.id;
  expect(leaseBlocksEdits()).toBe(true);
  // The nested call raises the count of running work to 2, and its failure lowers it to 1, so the
  // outer job may still edit. Once that ends, the count is 0 and edits are refused again.
  const outer = runUnderLease(id, async () => {
    await expect(runUnderLease(id, () => Promise.reject(new Error("No such step")))).rejects.toThrow("No such step");
    return leaseBlocksEdits();
  });
  await expect(outer).resolves.toBe(false);
  expect(leaseBlocksEdits()).toBe(true);
});

it("opens commands to the holder only", () => {
  acquireLease(assistant);
  expect(runAsLeaseHolder(commandsBlocked)).toBe(false);
  expect(() =>
    runAsLeaseHolder(() => {
      throw new Error("No such command");
    }),
  ).toThrow("No such command");
  // The throw must not leave the holder's depth raised, or commands would stay open to everyone.
  expect(commandsBlocked()).toBe(true);
});
