import type { LumoraKeystoneList } from '../../../../../shared/lumora-identity.js';
import { ownValue } from '../../../../../shared/unknown-values.js';
import { classNames } from '../../../lib/class-names.js';
import { Button } from '../../../lib/ui/button.js';
import { GREY, TintedBadge } from '../../../lib/ui/tinted-badge.js';
import { CategoryBadge } from '../badges/keystone-badges.js';
import { formatIdentityDate } from '../formats.js';
import { isActive } from '../identity-tabs.js';
import type { KeystoneActions } from './use-keystone-actions.js';

const STATUSES: Record<string, { badge: string; color: string }> = {
  superseded: { badge: 'SUPERSEDED', color: '#8B5CF6' },
  retired: { badge: 'RETIRED', color: GREY },
  merged: { badge: 'MERGED', color: '#EC4899' },
};

type ApprovedKeystoneProps = { keystone: LumoraKeystoneList['approved'][number]; actions: KeystoneActions };

export function ApprovedKeystone({ keystone, actions }: ApprovedKeystoneProps) {
  const { id, content, category, status, reaffirmedCount, approvedAt } = keystone;
  const past = isActive(status) ? undefined : ownValue(STATUSES, status);
  return (
    <li
      style={past && { boxShadow: `inset 0 0 0 1px ${past.color}99` }}
      className="flex items-start gap-3 px-4 py-3 [contain-intrinsic-size:auto_4rem] [content-visibility:auto]"
    >
      <div className={classNames('min-w-0 flex-1', !isActive(status) && 'opacity-60')}>
        <p className={classNames('break-words', status === 'retired' && 'italic')}>{content}</p>
        <p className="mt-1.5 flex flex-wrap items-center gap-2 text-ink-faint text-xs">
          <CategoryBadge category={category} />
          {past && <TintedBadge color={past.color}>{past.badge}</TintedBadge>}
          {reaffirmedCount > 0 && (
            <span title="Number of times Lumora has reaffirmed this keystone during revision cycles">
              ✓ {reaffirmedCount}
            </span>
          )}
          {approvedAt && <span>{formatIdentityDate(approvedAt)}</span>}
        </p>
      </div>
      <Button
        size="small"
        look="quiet"
        aria-label={`Remove ${content}`}
        disabled={actions.isBusy(id)}
        onClick={() => actions.remove(id)}
      >
        Remove
      </Button>
    </li>
  );
}
