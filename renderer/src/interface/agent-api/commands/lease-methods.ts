/*
 * Lets a client of the agent API see who may write the document, take that right for a longer job
 * and hand it back. Each method pairs a spec, which tells clients what to send and expect, with a
 * handler that only forwards to the `lease` object of the request's context, so no lease state is
 * kept here. Reading the state is a query under `document.read`, while the two methods that change
 * it are commands under `document.write`.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";

import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

/**
 * Prose for the reader of the contract, not a JSON schema. All three specs share it, so a change
 * to what one handler returns has to hold for the others too.
 */
const LEASE_STATUS = '{held, mine, holder?: "assistant" | "external", label?, since? (ISO time), stopping?}';

export const LEASE_API: ApiContribution = {
  methods: [
    {
      order: API_ORDER.methods.lease,
      methods: {
        "lease.get": {
          spec: {
            kind: "query",
            capability: "document.read",
            summary:
              "Who may write the document now: the embedded assistant, an external agent (label), or nobody. While another agent holds the lease, writes fail with `busy`.",
            params: objectSchema({}),
            result: LEASE_STATUS,
          },
          handler: ({ lease }: ApiHandlerContext) => lease.status(),
        },
        "lease.acquire": {
          spec: {
            kind: "command",
            capability: "document.write",
            summary:
              'Holds the write lease across requests for a longer job (each write takes it for its own duration anyway). The app locks editing for the user and shows "External agent: <label> is working" with Stop. Fails with `busy` while the assistant or another agent holds it.',
            params: objectSchema({
              label: {
                ...nonEmptyStringSchema,
                description: 'Shown to the user: "External agent: <label>" (up to 60 characters).',
              },
            }),
            result: LEASE_STATUS,
          },
          // Request parameters are untyped at this point, so anything but a string is passed on as
          // undefined instead of reaching the lease as a label.
          handler: ({ lease }: ApiHandlerContext, { label }: ApiParams) =>
            lease.acquire(isString(label) ? label : undefined),
        },
        "lease.release": {
          spec: {
            kind: "command",
            capability: "document.write",
            summary:
              "Hands the document back to the user now (else a held lease ends 60 s after the last request, 2 min while a transaction is open). Refused while a transaction is open.",
            params: objectSchema({}),
            result: LEASE_STATUS,
          },
          handler: ({ lease }: ApiHandlerContext) => lease.release(),
        },
      },
    },
  ],
};
