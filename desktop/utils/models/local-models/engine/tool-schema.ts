/*
 * Converts JSON schemas into the narrower form that grammars are built from, and reads the
 * arguments that a model wrote under such a grammar. `convert` walks a schema recursively and
 * throws on constructs it cannot express; `toGrammarSchema` passes that error on, while
 * `toArgumentsSchema` falls back to an object of any content. `toArgumentsSchema` and
 * `readToolArguments` belong together: the first lets optional properties be null, the second
 * drops those nulls, and both need the same `parameters`.
 */
import type { GbnfJsonSchema } from 'node-llama-cpp';
import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

const PLAIN_TYPES: ReadonlySet<unknown> = new Set(['string', 'number', 'integer', 'boolean', 'null']);
const TEXT_FORMATS: ReadonlySet<unknown> = new Set(['date-time', 'time', 'date']);
/** A grammar spells out every letter that may come: longer limits would take it longer than the answer. */
const MAX_COUNTED_LENGTH = 200;

const ANYTHING: JsonRecord = {
  oneOf: [
    ...['string', 'number', 'boolean', 'null'].map((type) => ({ type })),
    { type: 'array' },
    { type: 'object', additionalProperties: true },
  ],
};

/**
 * Puts a JSON schema into the form that grammars are built from. That form knows fewer constructs, and reads an unknown
 * one as "nothing": whoever would get JSON of a wrong shape gets an error here.
 */
export function toGrammarSchema(schema: JsonRecord): GbnfJsonSchema {
  // Both spellings are merged under `$defs`; where a name occurs in both, the one from `$defs`
  // wins.
  const definitions = { ...recordOf(schema.definitions), ...recordOf(schema.$defs) };
  // Definitions are converted once here, and references to them stay references. A definition that
  // refers to itself therefore does not make `convert` run for ever.
  const $defs = mapValues(definitions, (each) => convert(each, definitions));
  const root = convert(schema, definitions);
  return (Object.keys($defs).length > 0 ? { ...root, $defs } : root) as GbnfJsonSchema;
}

/**
 * The arguments of a tool. A grammar has the model write every property, so one that may be missing may be null here;
 * `readToolArguments` leaves it out again.
 */
export function toArgumentsSchema(parameters: JsonRecord | undefined): GbnfJsonSchema {
  try {
    // With `city` required and `unit` not, `city` keeps its schema and `unit` becomes a choice
    // between its schema and null. The description is repeated on the outside, so that it stands
    // at the property itself and not just within one of the choices.
    const properties = mapValues(recordOf(parameters?.properties), (property, name) =>
      isOptional(parameters, name)
        ? { description: recordOf(property).description, anyOf: [property, { type: 'null' }] }
        : property,
    );
    return toGrammarSchema({ ...parameters, type: 'object', properties });
  } catch {
    // The model still reads in the tool's description what it takes.
    return { type: 'object', additionalProperties: true };
  }
}

export function readToolArguments(args: unknown, parameters: JsonRecord | undefined): JsonRecord {
  // A null stays where the property is required, since there it is a value the model chose. With
  // only `a` required, `{ a: null, b: null }` becomes `{ a: null }`.
  return Object.fromEntries(
    Object.entries(recordOf(args)).filter(([name, value]) => value !== null || !isOptional(parameters, name)),
  );
}

function isOptional(parameters: JsonRecord | undefined, name: string): boolean {
  // Without parameters or without a `required` list, every name counts as optional.
  return !listOf(parameters?.required).includes(name);
}

function convert(schema: unknown, definitions: JsonRecord): JsonRecord {
  // In JSON Schema `true` allows any value and `false` none. The first becomes the widest choice;
  // the second fails, as no text could satisfy it.
  if (!isRecord(schema)) return schema === false ? fail('false') : ANYTHING;
  const { type, description } = schema;
  const described = typeof description === 'string' ? { description } : {};
  const all = (list: unknown) => listOf(list).map((each) => convert(each, definitions));

  // The order of these checks matters: the first construct found decides, and apart from the
  // description its neighbours are dropped. `{ type: 'string', enum: ['a', 'b'] }` keeps just the
  // enum, which says enough.
  if (schema.$ref !== undefined) return { ...described, $ref: convertReference(schema.$ref, definitions) };
  if ('const' in schema) return { ...described, const: plain(schema.const) };
  if (schema.enum !== undefined) return { ...described, enum: listOf(schema.enum).map(plain) };
  if (schema.anyOf !== undefined) return { ...described, oneOf: all(schema.anyOf) };
  if (schema.oneOf !== undefined) return { ...described, oneOf: all(schema.oneOf) };
  if (schema.allOf !== undefined) {
    // An `allOf` with one entry means the same as that entry, so it is unwrapped, and an outer
    // description replaces the inner one. Several entries would have to be merged, which is
    // refused.
    const [only, ...more] = all(schema.allOf);
    return only && more.length === 0 ? { ...only, ...described } : fail('allOf');
  }
  if (schema.not !== undefined) return fail('not');

  if (Array.isArray(type)) {
    // `['string', 'null']` can stay a list. `['array', 'null']` cannot, because the array needs
    // its `items`, so the schema is converted once for each type and the results become a `oneOf`.
    if (type.every((each) => PLAIN_TYPES.has(each))) return { ...described, type };
    return { ...described, oneOf: type.map((each) => convert({ ...schema, type: each }, definitions)) };
  }
  if (type === 'object' || (type === undefined && schema.properties !== undefined)) {
    const { additionalProperties, minProperties, maxProperties } = schema;
    return {
      ...described,
      type: 'object',
      properties: mapValues(recordOf(schema.properties), (each) => convert(each, definitions)),
      ...(isRecord(additionalProperties)
        ? { additionalProperties: convert(additionalProperties, definitions) }
        : { additionalProperties: additionalProperties === true }),
      ...defined({ minProperties, maxProperties }),
    };
  }
  if (type === 'array' || (type === undefined && schema.items !== undefined)) {
    const { items, prefixItems, minItems, maxItems } = schema;
    return {
      ...described,
      type: 'array',
      ...(items !== undefined && { items: convert(items, definitions) }),
      ...(prefixItems !== undefined && { prefixItems: all(prefixItems) }),
      ...defined({ minItems, maxItems }),
    };
  }
  if (type === 'string') {
    const { format, minLength, maxLength } = schema;
    if (TEXT_FORMATS.has(format)) return { ...described, type, format };
    // Each limit is judged by itself: with `minLength: 10` and `maxLength: 500` the first stays
    // and the second is dropped, so the text may turn out longer than the schema permits.
    return { ...described, type, ...defined({ minLength, maxLength }, MAX_COUNTED_LENGTH) };
  }
  if (PLAIN_TYPES.has(type)) return { ...described, type };
  // No type and no known construct means no restriction, so any value may come. A type that is
  // given but unknown is an error.
  return type === undefined ? { ...described, ...ANYTHING } : fail(`type ${JSON.stringify(type)}`);
}

function convertReference(reference: unknown, definitions: JsonRecord): string {
  // Takes only references straight to a definition of this schema: `#/definitions/Item` becomes
  // `#/$defs/Item`, matching the place where the definitions are put. Deeper paths, other
  // documents and undefined names fail.
  const [, name] = /^#\/(?:\$defs|definitions)\/([^/]+)$/.exec(String(reference)) ?? [];
  return name !== undefined && Object.hasOwn(definitions, name)
    ? `#/$defs/${name}`
    : fail(`$ref ${reference}`);
}

function plain(value: unknown): unknown {
  return typeof value === 'object' && value !== null ? fail('a list or an object as a fixed value') : value;
}

/**
 * Also leaves out limits that the schema does not have, so that no key with an undefined value
 * remains.
 */
function defined(limits: JsonRecord, highest = Number.POSITIVE_INFINITY): JsonRecord {
  return Object.fromEntries(
    Object.entries(limits).filter(([, value]) => typeof value === 'number' && value <= highest),
  );
}

function mapValues<T>(record: JsonRecord, change: (value: unknown, name: string) => T): Record<string, T> {
  return Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));
}

function fail(construct: string): never {
  throw new Error(`No grammar can be built from a schema with ${construct}`);
}
