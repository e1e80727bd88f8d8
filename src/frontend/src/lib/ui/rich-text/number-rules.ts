import { InputRule, type Node as NodeExtension } from '@tiptap/core';
import { Fragment, type ResolvedPos } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import { canStartList } from '#shared/markdown/list-numbers.js';

const TYPED_NUMBER = /^(\d{1,3})\.\s$/;

/** A typed number begins a list with 1, or goes on with the list above. All others are dates and the like: "12. Januar". */
export function withNumberRules(list: NodeExtension): NodeExtension {
  return list.extend({
    addInputRules() {
      const rules = (this.parent?.() ?? []).map(
        (rule) =>
          new InputRule({
            ...rule,
            find: TYPED_NUMBER,
            handler: (typed) => {
              const next = findNextNumber(typed.state.doc.resolve(typed.range.from));
              return [1, next].includes(Number(typed.match[1])) ? rule.handler(typed) : null;
            },
          }),
      );
      return [...rules, FIRST_OF_MONTH];
    },
  });
}

function findNextNumber(place: ResolvedPos): number | undefined {
  const above = place.node(-1).children.slice(0, place.index(-1));
  const list = above.findLast(({ type }) => type.name === 'orderedList');
  return list && list.attrs.start + list.childCount;
}

/** Only with its last figure "1. Januar 2027" is known for a date. The list that its number has begun becomes a line again. */
const FIRST_OF_MONTH = new InputRule({
  find: (text) => (/\b\d{4}$/.test(text) && !canStartList(`1. ${text}`) ? { index: 0, text } : null),
  handler: ({ state, range }) => {
    const { tr, schema } = state;
    const place = tr.doc.resolve(range.from);
    const list = place.depth > 2 ? place.node(-2) : undefined;
    const isBegun = list?.type.name === 'orderedList' && list.attrs.start === 1 && list.childCount === 1;
    if (!isBegun || list.firstChild!.childCount > 1 || range.to !== place.end()) return null;
    const line = Fragment.from(schema.text('1. ')).append(place.parent.content);
    const start = place.before(-2);
    tr.replaceWith(start, place.after(-2), schema.nodes.paragraph!.create(null, line));
    tr.setSelection(TextSelection.create(tr.doc, start + 1 + line.size));
  },
});
