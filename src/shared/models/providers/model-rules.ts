/** How a model wants to be asked. What is missing here, it takes as most do. */
export type ModelRules = {
  /** Its thoughts take their part of the output limit. Only Claude is told whether to think; for others see `leastThought`. */
  thinks?: 'always' | 'unless-told' | 'if-asked';
  /** Over a long text, its thoughts may leave no room for the text itself. */
  thinksTooLong?: true;
  /** How hard to think, in Claude's form. */
  takesEffort?: true;
  /** What it is told for short texts: the lowest of its levels. Missing where it has none. */
  leastThought?: 'none' | 'minimal' | 'low' | 'medium';
  /** It also knows its output limit only by its newer name. */
  refusesTemperature?: true;
  refusesForcedCalls?: true;
  /** For what OpenAI's older interface still serves it. The newer one, Responses, serves all else. */
  chatCompletions?: 'json-only' | 'never';
  /** The newer interface takes its system text as a message. */
  refusesInstructions?: true;
  /** Who is asked in its place where there are tools, which it takes none of. */
  toolsGoTo?: string;
  /** Who steps in within the same call where its strict safety filter declines. */
  refusedGoTo?: string;
  /** The longest answer that it lets itself be asked for, in tokens, where that is less than we ever ask for. */
  maxOutput?: number;
};

/** The first pattern that fits counts. The last ones are for models that nobody knows yet. */
export type ModelRuleTable = readonly (readonly [pattern: RegExp, rules: ModelRules])[];
