/** Standard output carries results only. Resolves once the line is out, since the process exits right after. */
export const printResult = (line: string): Promise<void> =>
  new Promise((resolve) => process.stdout.write(`${line}\n`, () => resolve()));

export function complain(message: string): void {
  console.error(`orvane-pro: ${message}`);
}
