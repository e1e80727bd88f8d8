/*
 * Draws one approved keystone as a row with its facts and actions, or as an editor in the row's
 * place. Whether it is edited is decided by the parent: the title and the Edit action both call
 * `onEdit`, which comes back as `isEdited`, and closing the editor calls `onEditEnd`.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Row } from '#lib/ui/list/row.js';
import { KEPT, sharingAction } from '#lib/ui/list/sharing-action.js';
import { type Keystone, LONG_KEYSTONE_LENGTH } from '#shared/memory/keystones.js';
import { isActive } from './check-ins.js';
import { KeystoneEditor, keystoneForm } from './keystone-editor.js';
import { KeystoneTitle } from './keystone-title.js';
import type { KeystoneActions } from './use-keystone-actions.js';

type ApprovedKeystoneProps = {
  keystone: Keystone;
  actions: KeystoneActions;
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
  /**
   * The editor awaits this after the server has taken the new text.
   */
  onSaved: () => Promise<void>;
};

export function ApprovedKeystone(props: ApprovedKeystoneProps) {
  const { keystone, actions, isEdited, onEdit, onEditEnd, onSaved } = props;
  const { id, content, status } = keystone;
  // A keystone without `isKept` counts as shared.
  const isShared = !keystone.isKept;
  // The name is made from the id by the same function that the editor uses for its field, so both
  // mean the same form.
  const editor = useEditor({ name: keystoneForm(id), isAsked: isEdited, onClose: onEditEnd });
  if (editor.isOpen) {
    return <Row title={<KeystoneEditor {...{ id, content, onSaved }} onClose={editor.close} />} />;
  }
  // Conditions that don't hold leave `false` or nothing in the list, which the filter takes out.
  // Otherwise the length test below would see three entries even for a plain keystone.
  const facts = [
    content.length > LONG_KEYSTONE_LENGTH && (
      <span key="length">very long: where room is short, models are told its beginning only</span>
    ),
    !isShared && (
      <span key="kept" title={KEPT}>
        kept from other programs
      </span>
    ),
    !isActive(keystone) && (
      <span key="status">{status === 'superseded' ? 'replaced by a newer one' : status}</span>
    ),
  ].filter(Boolean);
  return (
    <Row
      title={<KeystoneTitle keystone={keystone} onEdit={onEdit} />}
      isDimmed={!isActive(keystone)}
      facts={facts.length > 0 && facts}
      actions={[
        sharingAction({
          isShared,
          title: content,
          share: (isWanted) => actions.share(keystone, isWanted),
        }),
        { label: 'Edit', name: `Edit ${content}`, icon: <Pencil />, onSelect: onEdit },
        {
          label: 'Delete',
          name: `Delete ${content}`,
          icon: <Trash2 />,
          isDanger: true,
          onSelect: () => void actions.remove(keystone),
        },
      ]}
    />
  );
}
