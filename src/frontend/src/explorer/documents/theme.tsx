type ThemeProps = {
  name: string;
  /** Looks for whatever else has it. */
  onChoose: (theme: string) => void;
  /** The theme stands in the row of a list, where the keys belong to the rows. */
  isInRow?: boolean;
};

/** What a document is about. */
export function Theme({ name, onChoose, isInRow }: ThemeProps) {
  return (
    <button
      type="button"
      title={`Search for “${name}”`}
      tabIndex={isInRow ? -1 : undefined}
      onClick={(event) => {
        // The row around it would open its document.
        event.stopPropagation();
        onChoose(name);
      }}
      className="whitespace-nowrap rounded-full border border-line-strong px-2 text-ink-soft text-xs leading-5 hover:border-ink-faint hover:text-ink"
    >
      {name}
    </button>
  );
}
