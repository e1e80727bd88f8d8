import { Search, X } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { IconButton } from './button.js';
import { classNames } from './class-names.js';

type SearchFieldProps = {
  label: string;
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  /** The id of the list that shows what is found: Arrow Down leads there. */
  resultsId?: string;
  /** Starts the search at the Enter key, for searches that do not follow each letter. */
  onSearch?: (text: string) => void;
  /** For rows of filters. */
  isSmall?: boolean;
  autoFocus?: boolean;
  className?: string;
};

export function SearchField({
  label,
  value,
  onChange,
  placeholder = label,
  resultsId,
  onSearch,
  isSmall,
  autoFocus,
  className,
}: SearchFieldProps) {
  const clear = () => {
    onChange('');
    onSearch?.('');
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const results = resultsId ? document.getElementById(resultsId) : null;
    if (event.key === 'ArrowDown' && results) results.focus();
    else if (event.key === 'Enter' && onSearch) onSearch(value);
    // Escape first clears the field. Only an empty one leaves the key to what is around it.
    else if (event.key === 'Escape' && value) clear();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div className={classNames('relative flex min-w-40 items-center', className)}>
      <Search aria-hidden className="pointer-events-none absolute left-2.5 size-4 text-ink-faint" />
      <input
        type="search"
        aria-label={label}
        data-results={resultsId}
        placeholder={placeholder}
        // biome-ignore lint/a11y/noAutofocus: for screens that are opened to search
        autoFocus={autoFocus}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
        className={classNames(
          'w-full rounded-md border border-line-strong bg-ground pr-8 pl-8 placeholder:text-ink-faint hover:border-ink-faint [&::-webkit-search-cancel-button]:hidden',
          isSmall ? 'h-7 text-sm' : 'h-9',
        )}
      />
      {value && (
        <IconButton
          label="Clear"
          size="small"
          className="absolute right-0.5 h-6!"
          onMouseDown={(event) => event.preventDefault()}
          onClick={clear}
        >
          <X />
        </IconButton>
      )}
    </div>
  );
}
