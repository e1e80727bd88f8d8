import { textOf } from '#shared/values/unknown-values.js';

/** A number as people and models write one: with a sign, a currency, separators, a short word for its size, and a unit. */
const NUMBER =
  /^[~≈]?\s*([-−+]?)\s*([A-Z]{0,3}\p{Sc}?)\s*([-−+]?)\s*(\d[\d.,'’_\s]*|[.,]\d+)(?<!\s)\s*(k|thousand|Tsd\.?|[Tt]ausend|M|mn|million|Mio\.?|Million(?:en)?|bn|B|billion|Mrd\.?|Milliarden?)?(?![\p{L}\d])([^\d]*)$/u;

/** "10⁶", "5 × 10⁻³" or "5x10^3". Behind other numbers, raised digits are the mark of a note. */
const POWER_OF_TEN = /(?:(?<=\d)\s*[×·⋅*x]\s*|(?<![\p{L}\d.,'’]\s*))10(?:([⁺⁻]?[⁰¹²³⁴-⁹]+)|\^([-−+]?\d+))/u;

/** "5½", or one by itself. */
const FRACTION = /(?<=(\d?)\s*)[¼-¾⅐-⅞]/gu;

const MONEY = /\p{Sc}|^[A-Z]{3}$/u;

const SIZES: [RegExp, number][] = [
  [/^(k|thousand|Tsd|tausend)/i, 1e3],
  [/^(M|mn|million|Mio\.?|Millionen)$/i, 1e6],
  [/^(bn|B|billion|Mrd\.?|Milliarden?)$/i, 1e9],
];
/** Of these, and of shares, nobody counts thousands: "1.234 million" is no more than two. */
const POINT_IS_DECIMAL = /^(k|thousand|M|mn|million|bn|B|billion)$|^%/;

/** Half of the world writes 1,200.50 and the other half 1.200,50. In "1.200" either sign may part thousands or decimals. */
const EITHER_WAY = /^[1-9]\d{0,2}[.,]\d{3}$/;

/** With its unit. Whatever is longer is a text, in which the search for a power could take minutes. */
const LONGEST_NUMBER = 200;

type DecimalSign = '.' | ',' | undefined;

/** Undefined for what is no number, such as a date, a range or a word. How the others are written tells what "1.200" is. */
export function readNumbers(values: readonly unknown[]): (number | undefined)[] {
  const signs = values.map(findDecimalSign);
  const decimalSign = (['.', ','] as const).find((sign) => signs.includes(sign));
  return values.map((value) => readNumber(value, decimalSign));
}

function findDecimalSign(value: unknown): DecimalSign {
  if (typeof value === 'number') return Number.isInteger(value) ? undefined : '.';
  const { digits = '', size, unit, exponent } = splitNumber(textOf(value)) ?? {};
  const last = findLastSign(digits);
  if (!last) return undefined;
  const other = last === '.' ? ',' : '.';
  if (digits.split(last).length > 2) return other;
  if (exponent) return last;
  const isPoint = last === '.' && [size, unit].some((word) => POINT_IS_DECIMAL.test(word ?? ''));
  return EITHER_WAY.test(digits) && !isPoint ? undefined : last;
}

function readNumber(value: unknown, decimalSign: DecimalSign): number | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  const text = textOf(value).trim();
  const {
    digits = '',
    size = '',
    unit = '',
    currency = '',
    isNegative,
    exponent,
    fraction = 0,
  } = splitNumber(text) ?? {};
  // Prices have no third decimal.
  const isPrice = !size && [currency, unit].some((word) => MONEY.test(word));
  const wholes = readDigits(digits, isPrice ? undefined : decimalSign);
  if (wholes === undefined) {
    // As programs write it, such as "1e6".
    return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
  }
  const amount = wholes + fraction;
  const factor = SIZES.find(([name]) => name.test(size))?.[1] ?? 1;
  const whole = exponent ? Number(`${amount}e${exponent}`) : amount * factor;
  return isNegative ? -whole : whole;
}

function splitNumber(text: string) {
  if (text.length > LONGEST_NUMBER) return undefined;
  const [power = '', raised = '', typed = ''] = POWER_OF_TEN.exec(text) ?? [];
  const fractions = text.match(FRACTION) ?? [];
  const plain = text
    .replace(power, power.startsWith('10') ? '1' : '')
    .replace(FRACTION, (_, digit) => (digit ? '' : '0'));
  const found = NUMBER.exec(plain.trim());
  if (!found || fractions.length > 1) return undefined;
  const [above = 0, below = 1] = fractions.join('').normalize('NFKC').split('\u2044').map(Number);
  const [, sign, currency, signAfter, digits = '', size, unit = ''] = found;
  return {
    isNegative: /[-−]/.test(`${sign}${signAfter}`),
    currency,
    digits: digits.replace(/(?<=\d)['’_\s](?=\d{3}(?!\d))/g, ''),
    size,
    fraction: above / below,
    unit: unit.trim(),
    exponent: Number(raised.normalize('NFKC').replace('−', '-') || typed.replace('−', '-')),
  };
}

function findLastSign(digits: string): DecimalSign {
  return digits.match(/[.,](?=\d*$)/)?.[0] as DecimalSign;
}

function readDigits(digits: string, decimalSign: DecimalSign): number | undefined {
  const last = findLastSign(digits) ?? '';
  const isRepeated = digits.split(last).length > 2;
  const isThousand = EITHER_WAY.test(digits) && last !== decimalSign;
  const [whole = '', decimals = ''] = last && !isRepeated && !isThousand ? digits.split(last) : [digits];
  if (!/^(\d*|\d{1,3}([.,]\d{2,3})+)$/.test(whole) || !/^\d*$/.test(decimals)) return undefined;
  const plain = `${whole.replace(/[.,]/g, '')}.${decimals}`;
  return plain === '.' ? undefined : Number(plain);
}
