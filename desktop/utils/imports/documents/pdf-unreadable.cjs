// Stands in front of `pdf-worker.cjs`, in the same thread.

const UNREADABLE =
  '[The letters of this page can only be seen, not read: its fonts do not tell what they are.]';
/** What no text is written in: control characters, private ones, and scripts that few fonts have. A blank is no sign at all. */
const STRANGE =
  /(?![\u0300-\u036F])[^\s\xAD\uFFFE\x20-\x7E\xA0-\u017F\u0370-\u045F\u05D0-\u05EA\u0600-\u06FF\u0900-\u0E7F\u1E00-\u2BFF\u3000-\u30FF\u4E00-\u9FFF\uAC00-\uDFFF\uF900-\uFFEF]/g;
const NO_LETTER = /[\p{Cc}\p{Co}\uFFFD]/u;
/** Some pages have a few such signs in formulas or as bullets. */
const MOST_STRANGE = 0.05;

/** Some fonts do not tell which letters they draw. All that comes of them are the numbers of their drawings. */
// biome-ignore lint/correctness/noUnusedVariables: the worker calls it
function isUnreadable(reader, text, content) {
  const strange = content.match(STRANGE)?.length ?? 0;
  if (strange <= MOST_STRANGE * content.replace(/\s/g, '').length) return false;
  const signs = [...content.matchAll(/\S/g)];
  const unknown = signs.filter(
    ({ 0: sign, index }) =>
      NO_LETTER.test(sign) ||
      reader.FPDFText_HasUnicodeMapError(text, reader.FPDFText_GetCharIndexFromTextIndex(text, index)) === 1,
  );
  return unknown.length > signs.length / 2;
}

/** The places of the letters stay, for what readers have noted there. */
// biome-ignore lint/correctness/noUnusedVariables: the worker calls it
function hideLetters(content) {
  return content.split('').map((_, index) => (index === 0 ? UNREADABLE : ''));
}
