/** Solves a symmetric, positive system in place. */
export function solveSymmetric(rows: number[][], right: number[]): number[] {
  // Each pivot clears its column above and below, so only the diagonal is left; rows are never
  // swapped, so no pivot may be zero.
  for (const [i, pivot] of rows.entries()) {
    for (const [k, row] of rows.entries()) {
      if (k === i) continue;
      const factor = row[i] / pivot[i];
      for (let column = i; column < row.length; column++) row[column] -= factor * pivot[column];
      right[k] -= factor * right[i];
    }
  }
  return right.map((value, i) => value / rows[i][i]);
}
