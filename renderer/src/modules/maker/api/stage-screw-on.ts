/*
 * Turns a thread.screwOn request into a step that joins two threaded bodies. Each argument is
 * first resolved to a body or a face, then to the thread crest found there, and the step is built
 * from the two crests. The moving part has to be resolved first, since its thread decides which
 * kind is looked for on the other body.
 */
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { crestFaceRef, type ThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StageWrite } from "#interface/agent-api/session/staged-write.ts";

import { defaultScrewOnAdvance, screwOnFeature } from "../screw-on/draft.ts";
import { findThreadCrest } from "../screw-on/find-crest.ts";

import { appended, newIdentity } from "./add-step.ts";

export const stageScrewOn =
  (context: ApiHandlerContext, request: ApiParams): StageWrite<object> =>
  (features, evaluation) => {
    // A string that names no body is still tried as a face reference. Only a face result has
    // `key`, which is how crestOf picks its error message.
    const placeOf = (argument: string) => {
      const value = request[argument];
      return isString(value) && findBody(evaluation, value)
        ? { bodyId: value }
        : resolveOneFace(value, { features, evaluation }, argument);
    };
    // `internal` is a preference: a nut's internal thread makes an external one the first choice
    // on the other body, but whatever thread is there is accepted next.
    const crestOf = (argument: string, internal?: boolean): ThreadCrest => {
      const place = placeOf(argument);
      // Two threads of one kind go to the kernel, which says why they don't fit.
      const crest = findThreadCrest(evaluation, place, internal) ?? findThreadCrest(evaluation, place);
      if (crest) return crest;
      if ("key" in place)
        throw new ApiError("invalidParams", `${argument}: expected a body id or a face of a modelled thread`);
      throw new ApiError("invalidParams", `${argument}: no modelled thread found on body "${place.bodyId}"`, {
        hint: 'Screw On needs modelled threads (thread.add with modelled: true, or a library part with thread: "modelled").',
      });
    };
    const part = crestOf("part");
    // Tested before the second crest is looked for, so naming one body twice gets this message and
    // not one about threads.
    if (placeOf("onto").bodyId === part.body.id)
      throw new ApiError("invalidParams", "part and onto must be two different bodies");
    const onto = crestOf("onto", !part.internal);
    // An advance of 0 is kept, because the test is for a finite number and not for truthiness.
    const advance = isFiniteNumber(request.advance) ? request.advance : defaultScrewOnAdvance(part, onto);
    const step = screwOnFeature(
      {
        face: crestFaceRef(part),
        target: crestFaceRef(onto),
        advance,
        flip: request.flip === true,
        otherEnd: request.otherEnd === true,
      },
      newIdentity(context, request, features, "screwOn", "Screw On"),
    );
    return appended(features, step, { part: part.body.id, onto: onto.body.id, advance });
  };
