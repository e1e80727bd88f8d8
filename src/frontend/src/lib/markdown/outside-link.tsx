import { WebLink } from '../ui/web-link.js';
import { highlightMatches } from './highlight-matches.js';

/** An address in a text that a model wrote, where everybody sees what it leads to. */
export function OutsideLink({ address, term }: { address: string; term: string | undefined }) {
  return (
    <WebLink
      address={address}
      className="text-info underline decoration-info/40 underline-offset-3 hover:decoration-info"
    >
      {highlightMatches(address, term)}
    </WebLink>
  );
}
