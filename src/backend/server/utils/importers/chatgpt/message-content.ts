/*
 * Turns the content of a message into plain text, by a rule for each kind. What is not plain
 * speech gets a line in brackets above it that says what it is, such as "[Code output]". The
 * helpers give an empty string where there is nothing to say, and in the end that becomes
 * `undefined`.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

const MAX_BROWSING_RESULT = 2000;

/** The text of a message by its kind of content, or nothing when it says nothing. */
export function extractMessageContent(content: JsonRecord): string | undefined {
  if (!content.content_type) return undefined;
  return readContent(content).trim() || undefined;
}

function readContent(content: JsonRecord): string {
  const text = textOf(content.text);
  switch (content.content_type) {
    case 'text':
      return joinTexts(content.parts);
    case 'multimodal_text':
      // Parts of other kinds read as empty strings and are filtered out, so they leave no blank
      // lines.
      return listOf(content.parts).map(readPart).filter(Boolean).join('\n');
    case 'code':
      return label(`Code: ${knownLanguage(content.language)}`, text);
    case 'tether_quote':
      return label(`Browsing quote from ${textOf(content.domain) || 'unknown source'}`, text);
    case 'tether_browsing_display':
      return label('Browsing result', cutResult(textOf(content.result)));
    case 'thoughts':
      return label('Thinking', joinThoughts(content.thoughts));
    case 'user_editable_context':
      return label('Custom Instructions', textOf(content.user_instructions));
    case 'execution_output':
      return label('Code output', text);
    case 'system_error':
      return label('Tool error', text);
    case 'reasoning_recap':
      // Only says how long the model thought.
      return '';
    // An unfamiliar kind still gives its words, from `text` if it has any, or else from those
    // parts that are strings.
    default:
      return text.trim() || joinTexts(content.parts);
  }
}

/**
 * Blank text gives an empty string and not a heading alone, so such a message counts as saying
 * nothing.
 */
function label(name: string, text: string): string {
  return text.trim() && `[${name}]\n${text}`;
}

function joinTexts(parts: unknown): string {
  return listOf(parts)
    .filter((part) => typeof part === 'string')
    .join('\n');
}

/**
 * The size is shown only if both sides are known and not 0: "[Image 1024x768]", otherwise
 * "[Image]".
 */
function readPart(part: unknown): string {
  if (typeof part === 'string') return part;
  const { content_type, text, width, height } = recordOf(part);
  // The only text of a spoken message.
  if (content_type === 'audio_transcription') return textOf(text);
  if (content_type !== 'image_asset_pointer') return '';
  return width && height ? `[Image ${width}x${height}]` : '[Image]';
}

/**
 * A missing language and the literal "unknown" both become "code", which makes the heading "[Code:
 * code]".
 */
function knownLanguage(language: unknown): string {
  const name = textOf(language);
  return name && name !== 'unknown' ? name : 'code';
}

function cutResult(result: string): string {
  return shortenText(result, MAX_BROWSING_RESULT, '... [truncated]');
}

function joinThoughts(thoughts: unknown): string {
  return listOf(thoughts)
    .map((thought) => textOf(recordOf(thought).content).trim())
    .filter(Boolean)
    .join('\n');
}
