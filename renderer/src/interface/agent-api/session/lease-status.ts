import type { EditLease } from "#store/edit-lease.ts";

/** Who may edit the document now, as clients learn it. */
export type LeaseStatus =
  | { readonly held: false; readonly mine: false }
  | ({
      readonly held: true;
      /** The session that asks writes under it. */
      readonly mine: boolean;
      /** ISO 8601. */
      readonly since: string;
    } & Pick<EditLease, "holder" | "label" | "stopping">);
