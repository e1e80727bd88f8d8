const SAMPLE_LENGTH = 20_000;
/** Names and quotes in another script are no sign of the text's own language. */
const LEAST_SHARE = 0.3;

/** Languages that their letters tell; the first one whose script and signs are there. */
const BY_SCRIPT: { script: RegExp; signs?: RegExp; language: string }[] = [
  { script: /[\p{Script=Hiragana}\p{Script=Katakana}]/gu, language: 'ja-JP' },
  { script: /\p{Script=Hangul}/gu, language: 'ko-KR' },
  { script: /\p{Script=Han}/gu, signs: /[這個們說時會來對國學為與經]/, language: 'zh-TW' },
  { script: /\p{Script=Han}/gu, language: 'zh-CN' },
  { script: /\p{Script=Arabic}/gu, signs: /[ٹڈڑں]/, language: 'ur-PK' },
  { script: /\p{Script=Arabic}/gu, signs: /[کی]/, language: 'fa-IR' },
  { script: /\p{Script=Arabic}/gu, language: 'ar-SA' },
  { script: /\p{Script=Hebrew}/gu, language: 'he-IL' },
  { script: /\p{Script=Cyrillic}/gu, signs: /[їєґ]/i, language: 'uk-UA' },
  { script: /\p{Script=Cyrillic}/gu, signs: /[ыэ]/i, language: 'ru-RU' },
  { script: /\p{Script=Cyrillic}/gu, signs: /[јљњћџ]/i, language: 'sr-RS' },
  { script: /\p{Script=Cyrillic}/gu, language: 'bg-BG' },
  { script: /\p{Script=Greek}/gu, language: 'el-GR' },
  { script: /\p{Script=Thai}/gu, language: 'th-TH' },
  { script: /\p{Script=Devanagari}/gu, language: 'hi-IN' },
];

/** The words that hardly a sentence does without. */
const BY_WORDS = Object.entries({
  'en-US': 'the and of to in is that for it with was are this not',
  'de-DE': 'der die das und ist nicht mit den von ein eine zu im auf',
  'fr-FR': 'le les des est et une dans pour que qui du pas sur au',
  'es-ES': 'el los las una que por con para del es y se su como',
  'it-IT': 'il che di della per non una sono del è gli con nel si',
  'pt-PT': 'os que não uma para com do da em é na no ao mais',
  'nl-NL': 'het een van en niet dat voor met zijn op te aan ook de',
  'sv-SE': 'och att det som är för inte på en ett av med till den',
  'da-DK': 'og at det er ikke til af på en for med der som blev',
  'nb-NO': 'og å det er ikke til av på en for med som ble fra',
  'pl-PL': 'i w na się nie jest że do z to jak o oraz po',
  'cs-CZ': 'a se na je že s v to pro ve jsou jako by z',
  'tr-TR': 've bir bu için ile da de çok olarak daha gibi ne en olan',
  'fi-FI': 'ja on ei että se oli ovat joka mutta kun myös hän niin tai',
}).map(([language, words]) => ({ language, words: new Set(words.split(' ')) }));

/**
 * The language that a text is written in, such as "de-DE": screen readers, hyphens and spelling depend on it. Undefined for
 * what is too short to tell.
 */
export function findLanguage(text: string): string | undefined {
  const sample = text.slice(0, SAMPLE_LENGTH);
  const letters = sample.match(/\p{L}/gu)?.length ?? 0;
  // Between its own letters, Japanese has more of the Chinese ones.
  const isWrittenIn = (script: RegExp, share: number) =>
    (sample.match(script)?.length ?? 0) > share * letters;
  const own = BY_SCRIPT.find(
    ({ script, signs, language }) =>
      isWrittenIn(script, language === 'ja-JP' ? LEAST_SHARE / 2 : LEAST_SHARE) &&
      (!signs || signs.test(sample)),
  );
  if (own) return own.language;
  const written = sample.toLowerCase().match(/\p{L}+/gu) ?? [];
  const ranked = BY_WORDS.map(({ language, words }) => ({
    language,
    count: written.filter((word) => words.has(word)).length,
  })).sort((one, other) => other.count - one.count);
  return ranked[0]!.count > 1 ? ranked[0]!.language : undefined;
}
