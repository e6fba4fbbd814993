/*
 * Finds access to OrcaSlicer for an API call, or throws an "unsupported" error with a hint on how
 * to go on. orcaSlicingFor chooses between the window's access and the one a headless host creates
 * from the call's parameters. requireOrcaSlicer then asks that access whether the program is
 * really there, so it comes second.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { ORCA_SITE } from "#interface/host/orca-site.ts";
import type { OrcaAccess } from "#interface/host/slicer-bridge.ts";

import { currentOrcaAccess, slicingUnavailableReason } from "../orca-access.ts";

/** The way to OrcaSlicer: the session's own where there is no window, else the window's. */
export async function orcaSlicingFor(
  { host, requireCapability }: ApiHandlerContext,
  params: ApiParams,
): Promise<OrcaAccess> {
  // With a window, orcaPath and profiles are not looked at.
  if (!host.slicing) {
    const access = currentOrcaAccess();
    if (access) return access;
    throw new ApiError("unsupported", slicingUnavailableReason() ?? "Slicing is not available.", {
      hint: "Export a 3MF (export.3mf) for the user to slice, or use the desktop app.",
    });
  }
  const { orcaPath, profiles } = params;
  // Whoever names the program can have any program started.
  if (isString(orcaPath)) requireCapability("filesystem.write", "orcaPath");
  // Asked before the host gets the folders, as it will read from them.
  if (Array.isArray(profiles)) requireCapability("filesystem.read", "profiles");
  // Only parameters of the right type are passed on, and entries of profiles that are not strings
  // are dropped: ["a", 5] becomes ["a"].
  const access = await host.slicing({
    ...(isString(orcaPath) && { orcaPath }),
    ...(Array.isArray(profiles) && { profiles: profiles.filter(isString) }),
  });
  if (access) return access;
  throw new ApiError(
    "unsupported",
    "OrcaSlicer was not found: pass orcaPath (the orca-slicer executable) or set VOVAROVAD_ORCA.",
    { hint: `Install OrcaSlicer from ${ORCA_SITE}; it is never bundled with VovaroVAD.` },
  );
}

export async function requireOrcaSlicer(access: OrcaAccess): Promise<void> {
  // Having access doesn't mean the program is installed, so the status is asked for each call.
  const { available, reason } = await access.status();
  if (available) return;
  throw new ApiError("unsupported", reason ?? "OrcaSlicer is not installed.", {
    hint: `Install OrcaSlicer (${ORCA_SITE}) or export a 3MF for the user’s slicer.`,
  });
}
