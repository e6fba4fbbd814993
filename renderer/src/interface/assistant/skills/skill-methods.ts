/*
 * Gives agents read access to the skills through two queries: one searches an index of them, the
 * other returns the body of one. Both answer in pages and name the position at which to go on, or
 * null at the end, so nothing has to be remembered between calls. An id from the index is what the
 * read takes.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import {
  allSkills,
  findSkill,
  readSkillPage,
  searchSkills,
  SKILL_PAGE_CHARS,
  SKILL_PAGE_MAX_CHARS,
  skillSummary,
} from "./find-skills.ts";

/**
 * Stands both in the schema and in the handler, so that the default agents are told is the one
 * they get.
 */
const LIST_LIMIT = 20;

export const SKILL_METHODS: Readonly<Record<string, ApiMethod>> = {
  "skills.list": {
    spec: {
      kind: "query",
      capability: "document.read",
      summary:
        "Compact index of the assistant skills (built-in workflows and the project’s own): id, name, description, scope, size. Filter with `query` (all words must match), page with `cursor`.",
      params: objectSchema({
        query: nonEmptyStringSchema,
        scope: { enum: ["built-in", "project"] },
        cursor: { type: "integer", minimum: 0, description: "Index of the first entry (from `nextCursor`)." },
        limit: { type: "integer", minimum: 1, maximum: 50, default: LIST_LIMIT },
      }),
      result: "{skills: [{id, name, description, scope, version, tags, chars}], total, nextCursor: number | null}",
    },
    handler(_context, { query, scope, cursor, limit }) {
      const found = searchSkills(isString(query) ? query : undefined).filter(
        (skill) => scope === undefined || skill.scope === scope,
      );
      // With 30 matches and no cursor or limit, the page covers 0 to 20 and nextCursor is 20;
      // cursor 20 then gives an end of 40, which is past the total, and nextCursor is null.
      const start = numberOr(cursor, 0);
      const end = start + numberOr(limit, LIST_LIMIT);
      return {
        skills: found.slice(start, end).map(skillSummary),
        total: found.length,
        nextCursor: end < found.length ? end : null,
      };
    },
  },
  "skills.read": {
    spec: {
      kind: "query",
      capability: "document.read",
      summary: `One page of a skill's Markdown body (default ${SKILL_PAGE_CHARS}, at most ${SKILL_PAGE_MAX_CHARS} characters); continue at \`nextOffset\`.`,
      params: objectSchema(
        {
          id: nonEmptyStringSchema,
          offset: { type: "integer", minimum: 0, default: 0 },
          maxChars: { type: "integer", minimum: 256, maximum: SKILL_PAGE_MAX_CHARS, default: SKILL_PAGE_CHARS },
        },
        ["id"],
      ),
      result: "{id, name, scope, version, offset, total, text, nextOffset: number | null}",
    },
    handler(_context, params) {
      const skill = findSkill(String(params.id));
      // The error lists the known ids, so that an agent can correct itself without another call.
      if (!skill) {
        throw new ApiError("notFound", `No skill "${String(params.id)}"`, {
          hint: "skills.list returns the skill ids.",
          details: { candidates: allSkills().map(({ id }) => id) },
        });
      }
      const { id, name, scope, version } = skill;
      // The offset in the page replaces the requested one in the answer: beyond the end it is the
      // length of the body, with an empty text.
      const page = readSkillPage(skill, numberOr(params.offset, 0), numberOr(params.maxChars, SKILL_PAGE_CHARS));
      return { id, name, scope, version, ...page };
    },
  },
};
