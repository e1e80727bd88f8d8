import type { Keystone } from '../../../../shared/keystones.js';
import { Badge } from '../../lib/ui/badge.js';

export function KeystoneTitle({ keystone: { content, category } }: { keystone: Keystone }) {
  return (
    <>
      <span className="mr-2">{content}</span>
      {category && <Badge>{category}</Badge>}
    </>
  );
}
