import { colorOfSource } from './source-colors.js';

/** The colour of a source, as on the map. Its name must stand beside it. */
export function SourceDot({ source }: { source: string }) {
  return (
    <span
      aria-hidden
      className="block size-2.5 shrink-0 rounded-full"
      style={{ background: colorOfSource(source) }}
    />
  );
}
