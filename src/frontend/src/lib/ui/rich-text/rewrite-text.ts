import { getSchema } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { rewriteText } from './content.js';
import { createExtensions } from './extensions.js';
import type { RichTextFormat } from './rich-text.js';

const schemas = new Map<RichTextFormat, Schema>();

/** A text in the markup that the editor would write, also while no editor is open. */
export function rewriteAsEditor(text: string, format: RichTextFormat): string {
  const schema = schemas.get(format) ?? getSchema(createExtensions(format));
  schemas.set(format, schema);
  return rewriteText(schema, text, format);
}
