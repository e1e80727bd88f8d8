/*
 * Lays a button for each region, and one for the middle, over the drawing of the four circles. The
 * selection is owned by the parent: a click on a button or on a circle itself only reports a
 * region through `onSelect`, and the new `selected` then decides which circles stand out and which
 * button looks pressed. Positions come from `placeOf`, so the buttons stay on their regions at any
 * size of the drawing.
 */
import type { CSSProperties } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { IkigaiDocument, IkigaiRegion } from '#shared/profile/ikigai.js';
import { IkigaiCircles, placeOf } from './ikigai-circles.js';
import {
  CIRCLES_OF,
  countEntries,
  IKIGAI_REGIONS,
  listItems,
  REGION_KEYS,
  type RegionKey,
} from './ikigai-regions.js';

/** Where the drawing is small, the words of the outer circles stand in more lines, or they would cross a neighbour's. */
const WIDTHS: Partial<Record<IkigaiRegion, string>> = {
  love: 'w-[32%]',
  paid: 'w-[32%]',
  strengths: 'w-[13%] @lg:w-[19%]',
  world: 'w-[13%] @lg:w-[19%]',
};

/**
 * The document is only read here, for the star and for the number of entries in each region.
 */
type IkigaiDiagramProps = {
  ikigai: IkigaiDocument;
  /**
   * May be `center` too, which isn't among `REGION_KEYS` and so has a button of its own.
   */
  selected: RegionKey;
  onSelect: (region: RegionKey) => void;
};

/** Four circles, and in front of them a button for each region. */
export function IkigaiDiagram({ ikigai, selected, onSelect }: IkigaiDiagramProps) {
  // `lit` takes the circles that the selection belongs to, so an overlap lights more than one.
  // `--tint` carries the colour of a region to the class names in `lookOf`; the cast is there
  // because `CSSProperties` has no custom properties.
  return (
    <IkigaiCircles
      label="Ikigai diagram"
      lit={CIRCLES_OF[selected]}
      hasStar={ikigai.guidingStar}
      onSelect={onSelect}
    >
      <button
        type="button"
        aria-pressed={selected === 'center'}
        onClick={() => onSelect('center')}
        style={placeOf('center')}
        className={classNames(
          'absolute flex size-[18%] flex-col items-center justify-center rounded-full font-serif text-xl italic leading-5',
          selected === 'center' ? 'text-ink' : 'text-ink-soft hover:text-ink',
        )}
      >
        ikigai
        {ikigai.guidingStar && (
          <span role="img" aria-label="guiding star" className="text-sm text-sun not-italic">
            ★
          </span>
        )}
      </button>
      {REGION_KEYS.map((region) => (
        <button
          key={region}
          type="button"
          aria-pressed={selected === region}
          onClick={() => onSelect(region)}
          style={{ ...placeOf(region), '--tint': IKIGAI_REGIONS[region].color } as CSSProperties}
          className={classNames('group absolute rounded-md py-1 text-center', WIDTHS[region] ?? 'w-[19%]')}
        >
          <span className={classNames('block text-balance leading-4', lookOf(region, region === selected))}>
            {IKIGAI_REGIONS[region].title}
          </span>
          <span className="block whitespace-nowrap text-ink-faint text-xs">
            {countEntries(listItems(ikigai, region).length)}
          </span>
        </button>
      ))}
    </IkigaiCircles>
  );
}

/**
 * Depends on `--tint` being set on the button around the text.
 */
function lookOf(region: IkigaiRegion, isSelected: boolean): string {
  // Comes first, so that the selected region looks the same whether it is a whole circle or an
  // overlap. Below, a region with a single circle is a circle itself and gets its tint; overlaps
  // stay smaller and plain.
  if (isSelected) return 'font-semibold text-white text-xs @lg:text-sm';
  // Lightened, or some of the hues could hardly be read on their circle.
  return CIRCLES_OF[region].length === 1
    ? 'font-medium text-[color-mix(in_oklab,var(--tint)_60%,white)] text-xs @lg:text-sm group-hover:text-white'
    : 'text-ink-soft text-xs group-hover:text-white';
}
