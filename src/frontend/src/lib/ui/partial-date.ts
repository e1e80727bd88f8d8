export type DatePrecision = 'day' | 'month' | 'year';

/** A date as it is typed. Parts that the precision leaves out are kept, should the user come back to them. */
export type PartialDate = { precision: DatePrecision; year: string; month: string; day: string };

/** Takes a date such as "2019-03" apart. */
export function readPartialDate(date: string, precision: DatePrecision): PartialDate {
  const [year = '', month = '', day = ''] = date.split('-');
  return { precision, year, month, day };
}

/** The date as "2019", "2019-03" or "2019-03-07"; null while something is missing or out of range. */
export function writePartialDate({ precision, year, month, day }: PartialDate): string | null {
  const parts = [year];
  if (precision !== 'year') parts.push(month.padStart(2, '0'));
  if (precision === 'day') parts.push(day.padStart(2, '0'));
  const isValid = /^\d{4}(-(0[1-9]|1[0-2])(-(0[1-9]|[12]\d|3[01]))?)?$/.test(parts.join('-'));
  return isValid ? parts.join('-') : null;
}
