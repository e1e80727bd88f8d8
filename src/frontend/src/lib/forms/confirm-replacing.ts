import { confirm } from '../window/confirm.js';

/**
 * Asks before texts that others have written are replaced. Rejects where the user would rather keep them, and goes on
 * writing.
 */
export async function confirmReplacing(theirs: readonly string[]): Promise<void> {
  const mayReplace =
    theirs.length === 0 ||
    (await confirm({
      title: 'Replace what was written elsewhere?',
      message: `Meanwhile, this was saved in the same place:\n\n${theirs.join('\n\n')}`,
      confirmLabel: 'Replace',
      isDestructive: true,
    }));
  if (!mayReplace) throw new DOMException('The user goes on writing', 'AbortError');
}
