/** `npm run corpus:fetch -- FOLDER`: puts the real files that `files.json` names into a folder. */
import { resolve } from 'node:path';
import files from './files.json' with { type: 'json' };
import { fetchFiles } from './git-files';

const [folder] = process.argv.slice(2);
if (!folder) {
  console.error('Usage: npm run corpus:fetch -- FOLDER');
  process.exit(2);
}
const failures = await fetchFiles(files, resolve(folder));
for (const failure of failures) console.error(failure);
process.exitCode = failures.length > 0 ? 1 : 0;
