/*
 * Turns texts into the bytes of an encoding and checks that `decodeText` guesses that encoding
 * from the bytes alone and gives back the same text. Node.js decodes these encodings but cannot
 * write them, so `encode` looks up each sign in a table that `listBytes` makes by running the
 * decoder over possible bytes. Other tests cover marks, mixed logs and files that are no text.
 */
import { expect, test } from 'vitest';
import { createTextDecoder } from './create-text-decoder.js';
import { decodeText } from './decode-text.js';

test.each([
  ['windows-1252', 'Land;Preis\r\nÖsterreich;5 €\r\n'],
  ['windows-1252', "L'été, il fait très chaud à la plage."],
  ['windows-1252', 'Café'],
  ['windows-1252', 'The room costs £45 per night, plus a £10 deposit.'],
  ['windows-1252', 'It was 30° in July, and 1½ litres of water weren’t enough.'],
  ['windows-1252', 'Honorar: 250 €\nSpesen: 30 €'],
  ['windows-1252', '¿Qué?'],
  ['windows-1252', '¡hola!'],
  ['windows-1252', '¡Vamos!'],
  ['windows-1252', 'ana: ¿cómo estás?\nluis: ¡muy bien!'],
  ['iso-8859-15', 'Käse: 5 €'],
  ['ibm850', 'Müller; Straße; Größe'],
  ['macintosh', 'Die Größe der Häuser ändert sich über die Jahre.'],
  ['windows-1250', 'Zażółć gęślą jaźń'],
  ['windows-1250', 'Czynsz: 1200 zł'],
  ['windows-1250', 'żadna?'],
  ['windows-1250', 'Faktura č. 12\nCelkem: 2500 Kč'],
  ['iso-8859-2', 'Příliš žluťoučký kůň úpěl ďábelské ódy'],
  ['windows-1254', 'Yağmur yağıyor, şemsiyeni almayı unutma'],
  ['windows-1251', 'Съешь же ещё этих мягких французских булок'],
  ['windows-1251', 'Хлеб 40р\nСыр 500р'],
  ['koi8-r', 'Съешь же ещё этих мягких французских булок'],
  ['iso-8859-5', 'Съешь же ещё этих мягких французских булок'],
  ['windows-1253', 'Η γρήγορη αλεπού πηδάει πάνω από το σκυλί'],
  ['shift_jis', '今日は天気がいいので、海へ行きました。'],
  ['shift_jis', '１月５日　食費　３２００円\n１月６日　電気代　８５００円'],
  ['shift_jis', '牛乳 200円\n卵 250円\n米 2000円'],
  ['shift_jis', 'ｺｰﾋｰ ﾃﾞｰﾀ ﾌﾟﾛｸﾞﾗﾑ'],
  ['euc-jp', '１月５日　食費　３２００円\n１月６日　電気代　８５００円'],
  ['euc-kr', '오늘은 날씨가 좋아서 바다에 갔습니다.'],
  ['gb18030', '今天天气很好，我们去了海边。'],
  ['gb18030', '１月５日　伙食费　３２００元'],
  ['big5', '今天天氣很好，我們去了海邊。'],
])('a file in %s is read: %s', (encoding, text) => {
  expect(decodeText(encode(text, encoding))).toBe(text);
});

test('a mark at the beginning tells the encoding, and stays', () => {
  const text = '\uFEFFŁódź';
  expect(decodeText(Buffer.from(text, 'utf16le'))).toBe(text);
  // `swap16` turns the bytes of this fresh buffer round in place, so the mark FF FE becomes FE FF.
  expect(decodeText(Buffer.from(text, 'utf16le').swap16())).toBe(text);
  expect(decodeText(Buffer.from(text))).toBe(text);
});

test('a log keeps its letters, although one line came from an older program', () => {
  // The 70,000 plain letters push the first "ü" beyond the 65,536 bytes of one sample, so the
  // sample has to start near that letter. It then holds 40 good signs and 2 broken ones, and 42 >
  // 5 * 2 keeps UTF-8.
  const log = Buffer.from(`${'x'.repeat(70_000)}\n${'Grüße\n'.repeat(20)}`);
  expect(decodeText(Buffer.concat([log, Buffer.from('Gr\xFC\xDFe', 'latin1')]))).toContain('Grüße\nGr');
});

test.each([['%PDF-1.7 text'], ['PK\x03\x04\0\0']])('%j is no text', (file) => {
  expect(decodeText(Buffer.from(file, 'latin1'))).toBeNull();
});

const tables = new Map<string, Map<string, number[]>>();

/** The way back from a decoder, for which there is none. */
function encode(text: string, encoding: string): Buffer {
  const bytesOf = tables.get(encoding) ?? listBytes(encoding);
  tables.set(encoding, bytesOf);
  // A sign that the encoding lacks would become a zero byte, for which `decodeText` gives null, so
  // the test would fail.
  return Buffer.from(Array.from(text, (sign) => bytesOf.get(sign)!).flat());
}

function listBytes(encoding: string): Map<string, number[]> {
  const bytesOf = new Map<string, number[]>();
  const note = (bytes: number[]) => {
    // With `stream`, the lone first half of a pair decodes to nothing and is not noted. Each call
    // needs a new decoder, or that half would leak into the next one.
    const sign = createTextDecoder(encoding).decode(Uint8Array.from(bytes), { stream: true });
    if ([...sign].length === 1 && !bytesOf.has(sign)) bytesOf.set(sign, bytes);
  };
  for (let first = 0; first < 256; first += 1) note([first]);
  for (let first = 0x81; first < 0xff; first += 1) {
    // Longer sequences, as gb18030 and euc-jp also have them, are not listed: the texts above must
    // do without them.
    for (let second = 0x40; second < 0xff; second += 1) note([first, second]);
  }
  return bytesOf;
}
