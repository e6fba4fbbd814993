import { fieldsOf } from "#foundation/basics/values/fields-of.ts";

import { objectChecks, type FieldChecks } from "../field-checks.ts";

/** The fields of a step that takes library parts along with faces. */
export function checkTakenParts(check: FieldChecks): void {
  check.optionalNonEmptyStrList("partIds");
  check.optionalValue("leftSlides", (slides, path, context) => {
    const fields = objectChecks(slides, path, context);
    for (const partId of Object.keys(fieldsOf(slides))) fields.vec3(partId);
  });
}
