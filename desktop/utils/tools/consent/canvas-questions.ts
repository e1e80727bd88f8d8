import { restoreCode } from '#shared/graph/moved-code.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';

// The canvas has no way back.

export const CLEAR_CANVAS: ConsentQuestion = {
  title: 'Clear the whole canvas?',
  message: 'Every node and every connection is removed for good.',
  confirmLabel: 'Clear it',
  isDestructive: true,
};

const TEXT_FIELDS = ['userMessage', 'inputText', 'code', 'prompt', 'question'];

export function askToRemoveNode(data: JsonRecord): ConsentQuestion {
  const content = restoreCode(textOf(data.content), data);
  const text = [content, ...TEXT_FIELDS.map((name) => textOf(data[name]))].find((each) => each.trim());
  return {
    title: `Delete ${data.label ? `“${textOf(data.label)}”` : 'a node'} from the canvas?`,
    message: `${text ? `“${text}”\n\n` : ''}Its connections go with it.`,
    confirmLabel: 'Delete',
    isDestructive: true,
  };
}
