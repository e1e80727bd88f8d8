/** "Here is the draft you asked for:", also after a polite word. */
const PREFACE =
  /^(?:[^\n.!,–—]{1,20}[.!,–—]\s+)?(?:here(?:['’]s| is)|below is|hier ist|voici|aquí (?:está|tienes)|(?<report>i(?:['’]ve| have)|ich habe))\s[^\n]*(?<end>[:.])[ \t]*\n\s*/i;
const TEXT_WORD =
  /\b(?:draft|text|article|post|release|version|revision|rewrite|bio|entwurf|artikel|fassung)\b/i;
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
  const isAnnounced = groups.end === ':' && !groups.report;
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
  return named ?? plain ?? text;
}
