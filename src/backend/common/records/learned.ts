/** What a record does not say of itself, but others of its exchange do. */
export type Learned = {
  /** Those by which the others are private. */
  marks?: readonly string[];
  /** The AI that asked in the user's place. */
  author?: string;
  /** Whether the exchange is in the archive, where earlier versions have put single records of it. */
  isArchived?: boolean;
  /** Whether the user has deleted another record of it. */
  isDeleted?: boolean;
};

/** A symbol goes along with each copy of a memory, and into no file or answer. */
const LEARNED = Symbol('learned from the exchange');
const NOTHING: Learned = {};
/** On a list of records: a set of a hundred thousand lists would take longer than the lists themselves. */
const TAUGHT = Symbol('has learned already');

export function learnedBy(record: object): Learned {
  return (record as { [LEARNED]?: Learned })[LEARNED] ?? NOTHING;
}

export const hasLearned = (record: object): boolean => learnedBy(record) !== NOTHING;

/** Notes that the records of this list have learned already what they tell each other. */
export function noteTaught(records: readonly object[]): void {
  (records as { [TAUGHT]?: true })[TAUGHT] = true;
}

export const isTaught = (records: readonly object[]): boolean => TAUGHT in records;

/** Only for the store's own index. */
export function teachRecord(record: object, { marks = [], author, isArchived, isDeleted }: Learned): void {
  const isNew = marks.length > 0 || author !== undefined || isArchived !== undefined || isDeleted;
  if (isNew || LEARNED in record) {
    Object.assign(record, { [LEARNED]: isNew ? { marks, author, isArchived, isDeleted } : undefined });
  }
}
