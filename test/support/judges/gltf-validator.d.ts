/**
 * Tells TypeScript that validating bytes resolves to messages with numeric severities.
 */
declare module "gltf-validator" {
  export function validateBytes(bytes: Uint8Array): Promise<{
    readonly issues: { readonly messages: readonly { readonly message: string; readonly severity: number }[] };
  }>;
}
