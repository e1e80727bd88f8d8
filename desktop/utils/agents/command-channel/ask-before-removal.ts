import { randomUUID } from 'node:crypto';
import { isOutside } from '../../../../src/backend/common/audience.js';
import type { ConsentQuestion } from '../../../../src/shared/consent.js';
import { recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import { createYesAsker } from '../../tools/consent/ask-first.js';
import type { UserConsent } from '../../tools/consent/user-consent.js';
import type { createCommandChannel } from './command-channel.js';

type Command = { action: string; params: unknown };

/** Most programs give up on a tool after a minute. They must not hear that it has failed, and then it happens. */
const PATIENCE_MS = 50_000;
const FOR_GOOD = { confirmLabel: 'Delete', isDestructive: true };

/** The canvas has no way back, so the user is asked before another program takes something away from it. */
export function createRemovalAsker(
  { execute }: Pick<ReturnType<typeof createCommandChannel>, 'execute'>,
  { ask }: Pick<UserConsent, 'ask'>,
) {
  async function describeRemoval({ action, params }: Command): Promise<ConsentQuestion | null> {
    if (action === 'clear-canvas') {
      const message = 'Every node and every connection is removed for good.';
      return { title: 'Clear the whole canvas?', message, ...FOR_GOOD };
    }
    if (action !== 'remove-node') return null;
    const node = recordOf(await execute(randomUUID(), 'get-node-data', params));
    // The command itself will say what is wrong.
    if (node.success !== true) return null;
    const { type, data } = recordOf(node.result);
    const { label, content, userMessage } = recordOf(data);
    const text = textOf(content) || textOf(userMessage);
    return {
      title: `Delete “${textOf(label) || textOf(type)}” from the canvas?`,
      message: `${text ? `“${text}”\n\n` : ''}Its connections go with it.`,
      ...FOR_GOOD,
    };
  }

  /** Answers what to tell the program when the command must not be carried out. */
  return (command: Command): Promise<string | undefined> => {
    const findRefusal = createYesAsker({ ask: (question) => ask(question, PATIENCE_MS) });
    const needsYes = isOutside() && (() => describeRemoval(command));
    return findRefusal({ needsYes }, {}, undefined);
  };
}
