/*
 * Renders one row in the list of approved keystones, with its text, its marks and the buttons to
 * correct or remove it. The status decides how the row looks: one that is listed as past gets a
 * ring, a badge and a short meaning, and loses the button to correct it. Changes go through the
 * actions of the caller, which also tell whether this id is busy.
 */
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { DIMMED } from '#lib/ui/list/row-look.js';
import { PassageField } from '#lib/ui/passage-field.js';
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import type { LumoraKeystoneList } from '#shared/lumora/lumora-identity.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { CategoryBadge } from '../badges/keystone-badges.js';
import { formatIdentityDate } from '../formats.js';
import { isActive } from '../identity-tabs.js';
import type { KeystoneActions } from './use-keystone-actions.js';

/** What has become of those that she holds no longer. */
const STATUSES: Record<string, { badge: string; color: string; meaning: string }> = {
  superseded: { badge: 'SUPERSEDED', color: '#8B5CF6', meaning: 'She sees it otherwise now' },
  retired: { badge: 'RETIRED', color: GREY, meaning: 'She has let go of it' },
  merged: { badge: 'MERGED', color: '#EC4899', meaning: 'It is part of another one now' },
};

type ApprovedKeystoneProps = { keystone: LumoraKeystoneList['approved'][number]; actions: KeystoneActions };

/**
 * Removing passes on the whole keystone and not just its id, because undo sends that same object
 * back to the server. Correcting returns its promise to the field, so a failed save rejects there.
 */
export function ApprovedKeystone({ keystone, actions }: ApprovedKeystoneProps) {
  const { id, content, category, status, reaffirmedCount, approvedAt } = keystone;
  // The editor and the field must be given the same name, and the id keeps it apart from those of
  // other rows.
  const form = `lumora-keystone/${id}`;
  const [isEdited, setIsEdited] = useState(false);
  // The button only asks for the editor; editor.isOpen decides whether the field or the plain text
  // is shown. Without onClose the request would still stand after closing.
  const editor = useEditor({ name: form, isAsked: isEdited, onClose: () => setIsEdited(false) });
  // Undefined for an active keystone, and also for a status that STATUSES does not list: such a
  // row is dimmed, but has no ring or badge.
  const past = isActive(status) ? undefined : ownValue(STATUSES, status);
  // The 99 after the colour is its opacity in hex, about 60%, so #8B5CF6 becomes #8B5CF699; the
  // colours in STATUSES must therefore be six-digit hex. Rows out of sight are not rendered by the
  // browser, and the 4rem hold their place until they have been.
  return (
    <li
      style={past && { boxShadow: `inset 0 0 0 1px ${past.color}99` }}
      className="flex items-start gap-3 px-5 py-3.5 [contain-intrinsic-size:auto_4rem] [content-visibility:auto]"
    >
      <div className={classNames('min-w-0 flex-1', !isActive(status) && DIMMED)}>
        {editor.isOpen ? (
          <PassageField
            name={form}
            label="Keystone"
            start={content}
            onSave={(text) => actions.correct(id, text)}
            onClose={editor.close}
          />
        ) : (
          <p className={classNames('break-words', status === 'retired' && 'italic')}>{content}</p>
        )}
        <p className="mt-1.5 flex flex-wrap items-center gap-x-2.5 gap-y-1 text-ink-faint text-xs">
          <CategoryBadge category={category} />
          {past && (
            <>
              <TintedBadge color={past.color}>{past.badge}</TintedBadge>
              <span>{past.meaning}</span>
            </>
          )}
          {reaffirmedCount > 0 && (
            <span title="Number of times Lumora has reaffirmed this keystone during revision cycles">
              ✓ {reaffirmedCount}
            </span>
          )}
          {approvedAt && <span>{formatIdentityDate(approvedAt)}</span>}
        </p>
      </div>
      {!past && !editor.isOpen && (
        <Button
          size="small"
          look="quiet"
          aria-label={`Correct ${content}`}
          disabled={actions.isBusy(id)}
          onClick={() => setIsEdited(true)}
        >
          Correct
        </Button>
      )}
      <Button
        size="small"
        look="quiet"
        aria-label={`Remove ${content}`}
        disabled={actions.isBusy(id)}
        onClick={() => void actions.remove(keystone)}
      >
        Remove
      </Button>
    </li>
  );
}
