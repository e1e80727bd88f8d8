/** "Here is the draft you asked for:", also after a polite word. */
const PREFACE =
  /^[*_]{0,2}(?:[^\n.!,–—]{1,20}[.!,–—]\s+)?(?:here(?:['’]s| is)|below is|hier ist|voici|aquí (?:está|tienes)|(?<report>i(?:['’]ve| have)|ich habe))\s(?:[^\n]*(?<end>[:.])[*_]{0,2}[ \t]*\n\s*|[^\n:.]{1,60}:[*_]{0,2} +(?=\S))/i;
const TEXT_WORD =
  /\b(?:draft|text|article|post|release|version|revision|rewrite|bio(?:graph(?:y|ie))?|biografie|portrait|portr[aä]t|profile?|summary|memo|entwurf|artikel|fassung|zusammenfassung)\b/i;
/** "Let me know if you would like a shorter version!" */
const OFFER =
  /^(?:let me know if you(?:['’]d| would) like|would you like me to)\b.*\b(?:adjust|change|edit|expand|revis|shorte|longer|tweak|tone|version)[^\n]*$/i;
/** As a whole. Without a name, the first block of code may only be followed by another. */
const FENCED = /^```(?:(?:markdown|md|text)[ \t]*\n([\s\S]*)|[ \t]*\n((?:(?!\n```)[\s\S])*))\n```$/;

/** A text for others, without what a model says to the user in front of it or puts around it. */
export function readWrittenText(answer: string): string {
  const text = withoutFence(answer.trim());
  const { 0: preface = '', groups = {} } = PREFACE.exec(text) ?? {};
  const rest = text.slice(preface.length).replace(/^---\s*\n\s*/, '');
  // An article may begin with such a line, too, but hardly above its own title.
  const isAnnounced = groups.end !== '.' && !groups.report;
  const isPreface = isAnnounced
    ? TEXT_WORD.test(preface) || /^(?:#|```)/.test(rest)
    : TEXT_WORD.test(preface) && /^(?:# |```)/.test(rest);
  return withoutOffer(isPreface ? withoutFence(rest) : text);
}

function withoutOffer(text: string): string {
  const start = text.lastIndexOf('\n\n');
  if (start < 0 || !OFFER.test(text.slice(start).trim())) return text;
  const article = text.slice(0, start).trimEnd();
  return article.endsWith('\n---') ? article.slice(0, -3).trimEnd() : article;
}

function withoutFence(text: string): string {
  const [, named, plain] = FENCED.exec(text) ?? [];
  return named ?? plain ?? withoutLoneFence(text);
}

/** Some models open a fence around the text and never close it, or close one that they have not opened. */
function withoutLoneFence(text: string): string {
  if (text.split(/^ {0,3}```/m).length !== 2) return text;
  return text.replace(/^```(?:markdown|md|text)?[ \t]*\n|\n```$/, '');
}
