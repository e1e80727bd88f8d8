import { filterInSlices } from '#base/processes/work-slices.js';
import { readAudienceFilter } from '#store/privacy/audience.js';
import type { MarkedRecord } from '#store/privacy/marked-record.js';
import type { NotebookRecords } from './notebook-index.js';

type Filter = (record: MarkedRecord) => boolean;

/** The records of a notebook as whoever asks may know of them. */
export function createToldRecords(memoryRoot: string) {
  /** Judging tens of thousands of pages takes too long for each look at one of them. */
  let last: { all: NotebookRecords; isTold: Filter; told: Promise<NotebookRecords> } | undefined;

  async function pick(all: NotebookRecords): Promise<NotebookRecords> {
    const isTold = await readAudienceFilter(memoryRoot);
    if (!isTold) return all;
    if (last?.all !== all || last.isTold !== isTold) last = { all, isTold, told: pickTold(all, isTold) };
    return last.told;
  }

  /** To be called when the records themselves have been altered. */
  function forget(): void {
    last = undefined;
  }

  return { pick, forget };
}

async function pickTold({ pages, domains }: NotebookRecords, isTold: Filter): Promise<NotebookRecords> {
  const told = await filterInSlices([...pages.values()], isTold, { pauseMs: 0 });
  return {
    pages: new Map(told.map((page) => [page.id, page])),
    domains: new Map([...domains].filter(([, { name }]) => isTold({ breadcrumb: { domain: name } }))),
  };
}
