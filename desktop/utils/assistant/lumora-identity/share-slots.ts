type Counts = { working: number; archive: number; asides: number };

/**
 * How many of each kind an answer holds, in the order of `Counts`. Nearly every note about oneself matches a broad query,
 * so the archive and the asides have places of their own.
 */
export function shareSlots(limit: number, { working, archive, asides }: Counts): number[] {
  const archiveTaken = Math.min(archive, Math.ceil(limit / 3));
  const asidesTaken = Math.min(asides, 2, limit - archiveTaken);
  const workingTaken = Math.min(working, limit - archiveTaken - asidesTaken);
  let free = limit - archiveTaken - asidesTaken - workingTaken;
  const fill = (taken: number, count: number) => {
    const more = Math.min(free, count - taken);
    free -= more;
    return taken + more;
  };
  const allArchive = fill(archiveTaken, archive);
  const allWorking = fill(workingTaken, working);
  return [allWorking, allArchive, fill(asidesTaken, asides)];
}
