/*
 * Builds the files of a tiny BERT-style model in memory and serves them through a fake fetch. The
 * ONNX file is written byte by byte: `buildNetwork` nests messages out of `field`, which relies on
 * `varint` for its keys, lengths and numbers. The vocabulary ties tokenizer and network together,
 * as a word's place in it is both its token number and its row in the table.
 */
import { EMBEDDING_DIMENSION, FIXED_REMOTE_ORIGIN, FIXED_REMOTE_PREFIX } from './embedding-model.js';

const VOCABULARY = ['[PAD]', '[UNK]', 'garden', 'gardens', 'tea', 'train'];

/** A real model for tests, a few kilobytes large: each word has a direction of its own, "garden" and "gardens" one. */
export const tinyModelFiles: Record<string, Buffer> = {
  'config.json': toJson({ model_type: 'bert', architectures: ['BertModel'] }),
  'tokenizer_config.json': toJson({ tokenizer_class: 'BertTokenizer', model_max_length: 512 }),
  'tokenizer.json': toJson({
    version: '1.0',
    added_tokens: [],
    normalizer: { type: 'BertNormalizer', lowercase: true, handle_chinese_chars: true, clean_text: true },
    pre_tokenizer: { type: 'BertPreTokenizer' },
    post_processor: null,
    decoder: null,
    model: {
      type: 'WordPiece',
      unk_token: '[UNK]',
      continuing_subword_prefix: '##',
      max_input_chars_per_word: 100,
      vocab: Object.fromEntries(VOCABULARY.map((word, number) => [word, number])),
    },
  }),
  'onnx/model_quantized.onnx': buildNetwork(),
};

/** Stands for the model hub; `requests` gathers what was asked for. */
export function createFakeHub(requests: string[] = []) {
  return async (input: unknown): Promise<Response> => {
    const url = String(input);
    requests.push(url);
    // What follows the fixed prefix is the key among the files, such as `config.json`; an unknown
    // name gets a 404.
    const name = url.slice(`${FIXED_REMOTE_ORIGIN}${FIXED_REMOTE_PREFIX}`.length);
    const content = tinyModelFiles[name];
    return content ? new Response(new Uint8Array(content)) : new Response('no such file', { status: 404 });
  };
}

function toJson(value: object): Buffer {
  return Buffer.from(JSON.stringify(value));
}

/** An ONNX network of one step, which looks up a row of a table for each word. */
function buildNetwork(): Buffer {
  const table = new Float32Array(VOCABULARY.length * EMBEDDING_DIMENSION);
  for (const [number, word] of VOCABULARY.entries()) {
    // "gardens" is looked up as "garden": rows 2 and 3 both get their only number in column 2, so
    // the two words point the same way. For row 3 that is place 3 * 384 + 2 = 1154.
    const direction = VOCABULARY.indexOf(word.replace(/s$/, ''));
    table[number * EMBEDDING_DIMENSION + direction] = 2;
  }
  const INT64 = 7;
  const FLOAT = 1;
  const weights = [
    ...[VOCABULARY.length, EMBEDDING_DIMENSION].map((size) => field(1, size)),
    field(2, FLOAT),
    field(8, 'table'),
    field(9, Buffer.from(table.buffer)),
  ];
  // `Gather` takes the table first and the row numbers second, so the order of the two inputs
  // matters. Each token number becomes its row.
  const lookUp = [
    field(1, 'table'),
    field(1, 'input_ids'),
    field(2, 'last_hidden_state'),
    field(4, 'Gather'),
  ];
  const graph = [
    field(1, lookUp),
    field(2, 'tiny'),
    field(5, weights),
    field(11, tensorInfo('input_ids', INT64, ['batch', 'length'])),
    field(12, tensorInfo('last_hidden_state', FLOAT, ['batch', 'length', EMBEDDING_DIMENSION])),
  ];
  const operatorSet = [field(1, ''), field(2, 13)];
  return Buffer.concat([field(1, 8), field(7, graph), field(8, operatorSet)]);
}

function tensorInfo(name: string, elementType: number, sizes: (string | number)[]): Buffer[] {
  // A string names a size left open, so that texts of any number and length fit; a number fixes
  // it.
  const shape = sizes.map((size) => field(1, [field(typeof size === 'string' ? 2 : 1, size)]));
  return [field(1, name), field(2, [field(1, [field(1, elementType), field(2, shape)])])];
}

/** One field of a protocol buffers message: a number, or bytes with their length. */
function field(number: number, value: number | string | Buffer | Buffer[]): Buffer {
  // The key holds the field's number above three bits for the kind of value: 0 for a number, 2 for
  // bytes with a length. `field(8, 'table')` thus starts with 66 and 5, then come the five
  // letters.
  if (typeof value === 'number') return Buffer.concat([varint(number << 3), varint(value)]);
  const bytes = Array.isArray(value) ? Buffer.concat(value) : Buffer.from(value);
  return Buffer.concat([varint((number << 3) | 2), varint(bytes.length), bytes]);
}

/**
 * Seven bits to a byte, the lowest first; the high bit says that more follow. 384 becomes 0x80,
 * 0x03, and 0 is a single zero byte. Takes whole numbers from 0 on.
 */
function varint(value: number): Buffer {
  const bytes: number[] = [];
  for (let rest = value; ; rest >>>= 7) {
    if (rest < 0x80) return Buffer.from([...bytes, rest]);
    bytes.push((rest & 0x7f) | 0x80);
  }
}
