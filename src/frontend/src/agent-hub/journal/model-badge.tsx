/*
 * Null and the empty name both read as "unknown model".
 */
import { Badge } from '#lib/ui/badge.js';

export function ModelBadge({ name }: { name: string | null }) {
  return name ? <Badge tone="violet">{name}</Badge> : <Badge>unknown model</Badge>;
}
