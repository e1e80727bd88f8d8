import { type LetterForm, toShift } from '#shared/texts/letter-forms.js';
import { readXml } from './read-xml.js';

/** What the styles of paragraphs and letters say of the look of letters, by their ids. */
export type WordForms = Map<string, LetterForm>;

export function readWordForms(xml: string): WordForms {
  const forms: WordForms = new Map();
  let style = '';
  readXml(xml, {
    open(name, attributes) {
      const { val, styleId = '', type = '' } = attributes;
      if (name === 'style') style = /^(?:character|paragraph)$/.test(type) ? styleId : '';
      if (!style) return;
      const form = forms.get(style) ?? {};
      // Styles follow those that they are based on.
      forms.set(style, name === 'basedOn' ? { ...forms.get(val ?? '') } : readForm(name, attributes, form));
    },
  });
  return forms;
}

const SHIFTS: Record<string, LetterForm['shift']> = { superscript: 'raised', subscript: 'lowered' };

/** The form with what one more property says. */
export function readForm(
  name: string,
  { val = '', ascii, hAnsi = ascii }: Record<string, string>,
  form: LetterForm,
): LetterForm {
  const isOn = !/^(?:0|false|off)$/.test(val);
  if (name === 'vertAlign') return { ...form, shift: SHIFTS[val] };
  // Some programs tell by how much a letter is raised.
  if (name === 'position') return { ...form, shift: toShift(Number(val)) };
  if (name === 'vanish') return { ...form, isHidden: isOn };
  if (name === 'rFonts') return { ...form, font: hAnsi ?? form.font };
  return name === 'strike' || name === 'dstrike' ? { ...form, isStruck: isOn } : form;
}
