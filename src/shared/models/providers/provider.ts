import type { ModelFacts } from './model-facts.js';
import type { ModelRuleTable } from './model-rules.js';
import type { PictureFacts } from './picture-facts.js';

/** The interface that a provider's servers have. Most speak like OpenAI's. */
export type Dialect = 'anthropic' | 'google' | 'openai';

/** When two presets come to the same models, the first counts as the active one. */
export const PRESET_IDS = ['quality', 'balanced', 'budget'] as const;

export type PresetId = (typeof PRESET_IDS)[number];

/** By it a provider is found on the canvas. */
export type ProviderSign = 'bird' | 'feather' | 'flame' | 'gem' | 'hexagon' | 'leaf' | 'shell' | 'zap';

/** All that the program knows of a provider: server, screens and canvas nodes are made from it. */
export type Provider<Family extends string = string, Speaks extends Dialect = Dialect> = {
  /** Who makes the models, as the user knows them, also where a key is asked for. */
  maker: string;
  /**
   * What the models are called, in one word. In small letters it names nodes, routes and stored choices, such as `grokInput` and
   * `/api/grok-chat`, so it stays as it is.
   */
  family: Family;
  dialect: Speaks;
  /** As its client library takes it: OpenAI's ends in `/v1`. */
  baseUrl: string;
  /** The environment can name another address by it. */
  baseUrlVariable: string;
  /** How the ids of its models begin. */
  modelPrefixes: readonly string[];
  /** With one tool more, it refuses the whole request. */
  mostTools?: number;
  /** The whole of a call with a prompt above `from` thousand tokens costs so many times the models' prices. */
  longPrompts?: { models: RegExp; from: number; input: number; output: number };
  /** Writing to the cache costs so many times the input; with its other models, no more than that. */
  cacheWrites?: { models: RegExp; input: number };
  /** How its keys begin; and as the user is shown it, where that is less. */
  keyPrefix: string;
  shownKeyPrefix?: string;
  /** Where its users create a key. */
  keyPage: string;
  /** What a caller of its own routes is told without one, where that is not what the others say. */
  missingKey?: string;
  /** What the user gets for a key. */
  description: string;
  enables: string;
  sign: ProviderSign;
  /** For stripes, borders and handles; the darker one for filled buttons. */
  accent: string;
  accentMuted: string;
  /**
   * What new users talk with. Neither this nor the stand-ins and presets may name a model that ends: the user is told of each ended
   * one that is asked for, and has not chosen these.
   */
  defaultModel: string;
  /**
   * In place of it where the user's choice was stored empty: what a key is tested with, what features ask and what menus show. Only
   * early versions made such differences.
   */
  standIns?: Partial<Record<'test' | 'chat' | 'menu', string>>;
  presets: Readonly<Record<PresetId, string>>;
  /**
   * From most capable to cheapest: the distance of two tells which enabled model replaces a disabled one. Those that cannot be
   * chosen stand at the end.
   */
  models: Readonly<Record<string, ModelFacts>>;
  /** How they want to be asked. */
  rules: ModelRuleTable;
  /** The order of menus, where it is another one. */
  menu?: readonly string[];
  /** How many thousand tokens models read that are newer than the list. The first pattern that fits counts. */
  newerWindows?: readonly [pattern: RegExp, window: number][];
  /** How menus call its models, where not by the names in the list. The first pattern that fits counts. */
  menuNames?: readonly [pattern: RegExp, name: string][];
  /** Missing where it draws none. */
  pictures?: PictureFacts;
};
