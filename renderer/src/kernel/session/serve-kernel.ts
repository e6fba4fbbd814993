import type { KernelStatus } from "#kernel/library/kernel-status.ts";
import { FeatureReceiver, type SentRequest } from "#kernel/protocol/feature-transport.ts";

import { createKernelDispatcher, type PostResponse } from "./dispatcher.ts";
import type { KernelSession } from "./kernel-session.ts";
import { warmUp } from "./warm-up.ts";

/** Runs the kernel in a worker of any kind, which passes on what it is sent to the function that this answers. */
export function serveKernel(
  boot: (report: (status: KernelStatus) => void) => Promise<KernelSession>,
  post: PostResponse,
): (request: SentRequest) => void {
  const booting = boot((status) => post({ type: "status", status }));
  const dispatch = createKernelDispatcher(booting, post);
  const features = new FeatureReceiver();
  let isAsked = false;

  // Whatever goes wrong here, the next request tells.
  booting.then((session) => warmUp(session, () => isAsked)).catch(() => {});

  return (request) => {
    isAsked = true;
    void dispatch(features.decode(request));
  };
}
