/*
 * Shows one keystone that waits for approval as a list row, or as an editor in the same place. The
 * parent owns `isEdited` and learns of changes through `onEdit` and `onEditEnd`, while approving
 * and denying go to `actions`. Which buttons appear depends on whether an approved keystone would
 * be replaced or is merely similar.
 */
import { useEditor } from '#lib/forms/begun-forms.js';
import { Button } from '#lib/ui/button.js';
import { Row } from '#lib/ui/list/row.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { KeystoneEditor, keystoneForm } from './keystone-editor.js';
import { originOf } from './keystone-origin.js';
import { KeystoneTitle } from './keystone-title.js';
import type { KeystoneActions } from './use-keystone-actions.js';

type PendingKeystoneProps = {
  keystone: Keystone;
  /** The approved keystone that it would replace. */
  replaced?: Keystone;
  /** An approved one that is much like it: only the user knows whether both hold. */
  similar?: Keystone;
  actions: KeystoneActions;
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
  onSaved: () => Promise<void>;
};

export function PendingKeystone(props: PendingKeystoneProps) {
  const { keystone, replaced, similar, actions, isEdited, onEdit, onEditEnd, onSaved } = props;
  const { id, content } = keystone;
  // The form is named by the keystone's id, so that each has its own. From here on `editor.isOpen`
  // decides what is shown, not `isEdited`, and closing goes through `editor.close`.
  const editor = useEditor({ name: keystoneForm(id), isAsked: isEdited, onClose: onEditEnd });
  if (editor.isOpen) {
    return <Row title={<KeystoneEditor {...{ id, content, onSaved }} onClose={editor.close} />} />;
  }
  // Called without a keystone, `isApproving` is true while any approval runs, so these buttons are
  // disabled in every row at once.
  const approval = (label: string, other?: Parameters<KeystoneActions['approve']>[1]) => (
    <Button size="small" disabled={actions.isApproving()} onClick={() => actions.approve(keystone, other)}>
      {label}
    </Button>
  );
  // `replaced` wins over `similar`: with both, the row offers Approve and Keep both. With
  // `similar` alone, keeping both is a plain approval, and only the other button sends
  // `isReplacing`.
  return (
    <Row
      title={<KeystoneTitle keystone={keystone} onEdit={onEdit} />}
      detail={
        replaced ? (
          <span className="text-ink-faint">
            Replaces <s>{replaced.content}</s>
          </span>
        ) : (
          similar && `Does “${similar.content}” still hold?`
        )
      }
      facts={<span className="min-w-0 break-words">{originOf(keystone)}</span>}
    >
      <div className="mt-2 flex flex-wrap gap-1.5">
        {similar && !replaced ? (
          <>
            {approval('Yes, keep both')}
            {approval('No, replace it', { isReplacing: true })}
          </>
        ) : (
          approval(actions.isApproving(keystone) ? 'Approving...' : 'Approve')
        )}
        {replaced && approval('Keep both', { keepBoth: true })}
        <Button size="small" look="quiet" onClick={onEdit}>
          Edit
        </Button>
        <Button size="small" look="quiet" onClick={() => actions.deny(keystone)}>
          Deny
        </Button>
      </div>
    </Row>
  );
}
