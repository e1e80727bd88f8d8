/** "Here is the draft you asked for:", also after a polite word. */
const PREFACE =
  /^(?:[^\n.!,]{1,20}[.!,]\s+)?(?:here(?:['’]s| is)|hier ist|voici|aquí (?:está|tienes))\s[^\n]*:[ \t]*\n\s*/i;
const TEXT_WORD =
  /\b(?:draft|text|article|post|release|version|revision|rewrite|bio|entwurf|artikel|fassung)\b/i;
/** As a whole. Without a name, the first block of code may only be followed by another. */
const FENCED = /^```(?:(?:markdown|md|text)[ \t]*\n([\s\S]*)|[ \t]*\n((?:(?!\n```)[\s\S])*))\n```$/;

/** A text for others, without what a model says to the user in front of it or puts around it. */
export function readWrittenText(answer: string): string {
  const text = withoutFence(answer.trim());
  const [preface = ''] = PREFACE.exec(text) ?? [];
  const rest = text.slice(preface.length).replace(/^---\s*\n\s*/, '');
  // An article may begin with such a line, too.
  const isPreface = preface !== '' && (TEXT_WORD.test(preface) || /^(?:#|```)/.test(rest));
  return isPreface ? withoutFence(rest) : text;
}

function withoutFence(text: string): string {
  const [, named, plain] = FENCED.exec(text) ?? [];
  return named ?? plain ?? text;
}
