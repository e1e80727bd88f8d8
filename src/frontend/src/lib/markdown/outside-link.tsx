import { highlightMatches } from './highlight-matches.js';

/** An address in a text that a model wrote, where everybody sees what it leads to. It opens outside the application. */
export function OutsideLink({ address, term }: { address: string; term: string | undefined }) {
  return (
    <a
      href={address}
      target="_blank"
      rel="noreferrer"
      className="text-info underline decoration-info/40 underline-offset-3 hover:decoration-info"
    >
      {highlightMatches(address, term)}
    </a>
  );
}
