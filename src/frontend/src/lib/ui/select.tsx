/*
 * Draws a labelled drop-down list whose chosen value is held by the caller: `value` comes in, and
 * a choice goes out through `onChange`. Only whether the list is open and whether its trigger has
 * the focus is kept here. These two decide how many options are handed to the primitive, which are
 * then sorted under their groups and drawn one by one. An option with an empty value travels
 * through the primitive as `EMPTY` and is turned back before the caller hears of it.
 */
import { Check, ChevronDown } from 'lucide-react';
import { Select as Primitive } from 'radix-ui';
import { useId, useState } from 'react';
import { classNames } from './class-names.js';
import { FieldFrame } from './field.js';
import { useSwitchedOff } from './use-switched-off.js';

/**
 * `value` is also the React key of a row, so it has to be unique within a list. `detail` stands
 * outside the primitive's `ItemText`, so it shows in the open list but not in the closed field.
 */
export type SelectOption = { value: string; label: string; detail?: string; group?: string };

type SelectProps = {
  label: string;
  isLabelHidden?: boolean;
  value: string;
  options: SelectOption[];
  onChange: (value: string) => void;
  /**
   * Shows while `value` is empty, unless an option has the empty value: then the label of that
   * option shows instead.
   */
  placeholder?: string;
  hint?: string;
  disabled?: boolean;
  /** For toolbars. */
  isSmall?: boolean;
  className?: string;
};

// The primitive reserves the empty text for "nothing chosen", but lists here may offer it as a choice.
const EMPTY = '\u0000';

export function Select({
  label,
  isLabelHidden,
  value,
  options,
  onChange,
  placeholder,
  hint,
  disabled,
  isSmall,
  className,
}: SelectProps) {
  const id = useId();
  const [isOpen, setIsOpen] = useState(false);
  // Opening the list moves the focus from the trigger into it, so neither this nor `isOpen` could
  // stand for the other.
  const [isFocused, setIsFocused] = useState(false);
  // The primitive is told `isOutOfReach`, not `disabled` itself, which is why opening and choosing
  // each check `disabled` again below.
  const { disabled: isOutOfReach, ...switchedOff } = useSwitchedOff(disabled);
  const hasEmptyOption = options.some((option) => option.value === '');
  // The primitive draws those of a closed list, too: six hundred projects would hold up the screen that offers them.
  const offered = isOpen || isFocused ? options : options.filter((option) => option.value === value);
  // Groups stand in the order in which they first occur: options of the groups A, B, A give A with
  // two rows, then B. Those without a group share one that has no heading.
  const groups = [...new Set(offered.map((option) => option.group))];
  return (
    <FieldFrame id={id} {...{ label, isLabelHidden, hint, className }}>
      <Primitive.Root
        value={value === '' && hasEmptyOption ? EMPTY : value}
        // A letter chooses from a closed list, too, where that has the focus.
        onValueChange={(next) => !disabled && onChange(next === EMPTY ? '' : next)}
        open={isOpen && !disabled}
        onOpenChange={setIsOpen}
        disabled={isOutOfReach}
      >
        <Primitive.Trigger
          id={id}
          {...switchedOff}
          onFocus={() => setIsFocused(true)}
          onBlur={() => setIsFocused(false)}
          className={classNames(
            'flex w-full items-center justify-between gap-2 rounded-md border border-line-strong bg-ground text-left',
            'hover:border-ink-faint aria-disabled:cursor-default aria-disabled:opacity-50 data-placeholder:text-ink-faint',
            isSmall ? 'h-7 px-2 text-xs' : 'h-9 px-3',
          )}
        >
          <span className="truncate">
            <Primitive.Value placeholder={placeholder} />
          </span>
          <ChevronDown className="size-4 shrink-0 text-ink-faint" />
        </Primitive.Trigger>
        <Primitive.Portal>
          <Primitive.Content
            position="popper"
            sideOffset={4}
            className="z-50 max-h-(--radix-select-content-available-height) min-w-(--radix-select-trigger-width) animate-appear overflow-hidden rounded-md border border-line-strong bg-raised shadow-float"
          >
            <Primitive.Viewport className="p-1">
              {groups.map((group) => (
                <Primitive.Group key={group ?? ''}>
                  {group && (
                    <Primitive.Label className="px-2 pt-2 pb-1 text-ink-faint text-xs">
                      {group}
                    </Primitive.Label>
                  )}
                  {offered
                    .filter((option) => option.group === group)
                    .map((option) => (
                      <Option key={option.value} option={option} />
                    ))}
                </Primitive.Group>
              ))}
            </Primitive.Viewport>
          </Primitive.Content>
        </Primitive.Portal>
      </Primitive.Root>
    </FieldFrame>
  );
}

/**
 * Has to write an empty value in the same way as the root does, or the primitive would not find
 * the chosen row.
 */
function Option({ option }: { option: SelectOption }) {
  return (
    <Primitive.Item
      value={option.value === '' ? EMPTY : option.value}
      className="flex cursor-pointer select-none items-center gap-2 rounded-sm py-1.5 pr-3 pl-7 text-sm outline-none data-highlighted:bg-line"
    >
      <Primitive.ItemIndicator className="absolute left-2">
        <Check className="size-4 text-sun" />
      </Primitive.ItemIndicator>
      <Primitive.ItemText>{option.label}</Primitive.ItemText>
      {option.detail && <span className="ml-auto text-ink-faint text-xs">{option.detail}</span>}
    </Primitive.Item>
  );
}
