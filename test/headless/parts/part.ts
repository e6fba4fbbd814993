import type { HeadlessClient } from "../../support/program/headless-program.ts";

type Client = Pick<HeadlessClient, "ask">;

type Values = Readonly<Record<string, number>>;

export interface Part {
  readonly name: string;
  readonly parameters: Values;
  readonly model: (modeller: Modeller) => Promise<void>;
  /** What geometry says, by body. */
  readonly volumes: (values: Values) => Values;
  /** One after the other. */
  readonly changes: readonly (readonly [parameter: string, value: number])[];
}

interface MadeStep {
  readonly featureId: string;
  /** The first new body, or an empty text. */
  readonly bodyId: string;
}

export class Modeller {
  readonly #client: Client;

  constructor(client: Client) {
    this.#client = client;
  }

  /** Fails when the program refuses. */
  async ask(method: string, params: object): Promise<Readonly<Record<string, unknown>>> {
    const answer = Object(await this.#client.ask(method, params));
    if ("code" in answer) throw new Error(`${method}: ${answer.message}`);
    return answer;
  }

  async step(kind: string, name: string, params: object): Promise<MadeStep> {
    const { featureId, createdBodyIds } = await this.ask("feature.create", { kind, name, params });
    const [bodyId = ""] = Array.isArray(createdBodyIds) ? createdBodyIds : [];
    return { featureId: String(featureId), bodyId: String(bodyId) };
  }

  /** Answers the sketch as the profile of an extrude. */
  async sketch(name: string, plane: object, ...profiles: readonly object[]) {
    const { featureId } = await this.step("sketch", name, { plane, profiles });
    return { kind: "sketch", featureId } as const;
  }
}

export async function modelPart(client: Client, { parameters, model }: Part): Promise<void> {
  const modeller = new Modeller(client);
  for (const [name, value] of Object.entries(parameters)) {
    // oxlint-disable-next-line no-await-in-loop -- in this order
    await modeller.ask("parameter.create", { name, value });
  }
  await model(modeller);
}

/** What a rounded corner of 90° leaves of its square. */
export const offCorner = (radius: number): number => (1 - Math.PI / 4) * radius ** 2;

export const disc = (diameter: number): number => (Math.PI / 4) * diameter ** 2;

export const XY = { kind: "plane", plane: "XY" } as const;
export const onFace = (bodyId: string, select: string) => ({ kind: "face", face: { bodyId, select } });
