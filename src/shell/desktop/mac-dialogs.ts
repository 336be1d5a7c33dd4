/*
 * Shows the macOS choosers and alert by running a short JavaScript through osascript for each
 * call. The methods of `macDialogs` shape a request, `show` wraps one of the fixed bodies and
 * hands the request over as JSON, and the printed text becomes paths or a yes or no. Cancelling is
 * an ordinary answer with empty text, not an error.
 */
import { basename, dirname } from 'node:path';
import { type Dialogs, pathIn, pathsIn } from './dialogs';
import { runProgram } from './programs';

/**
 * The script turns this error into an empty result. It rethrows others, which makes osascript exit
 * with a non-zero code and `show` throw.
 */
const USER_CANCELLED = -128;

/** The script is fixed text; everything that varies reaches it as `request`, through an argument. */
async function show(body: string, request: object): Promise<string> {
  const script = `function run([json]) {
    const request = JSON.parse(json);
    const app = Application.currentApplication();
    app.includeStandardAdditions = true;
    app.activate();
    try { ${body} } catch (error) { if (error.errorNumber === ${USER_CANCELLED}) return ''; throw error; }
  }`;
  const { code, output } = await runProgram('osascript', ['-l', 'JavaScript', '-e', script, JSON.stringify(request)]);
  if (code !== 0) throw new Error('The system could not show its dialog.');
  return output;
}

/**
 * `chooseFile` gives a single path or a list, depending on `multi`; `concat` makes a list of both.
 */
const OPEN = `
  const options = { withPrompt: request.title, defaultLocation: Path(request.folder) };
  options.multipleSelectionsAllowed = request.multi;
  if (!request.types.includes('*')) options.ofType = request.types;
  return [].concat(app.chooseFile(options)).map(String).join('\\n');`;
const SAVE = `return String(app.chooseFileName({
  withPrompt: request.title, defaultName: request.name, defaultLocation: Path(request.folder) }));`;
const FOLDER = 'return String(app.chooseFolder({ withPrompt: request.title, defaultLocation: Path(request.folder) }));';
const CONFIRM = `return app.displayAlert(request.message, { message: request.detail, as: 'warning',
  buttons: [request.accept, request.decline], defaultButton: request.decline }).buttonReturned;`;

export const macDialogs: Dialogs = {
  async open({ filters, ...request }) {
    return pathsIn(await show(OPEN, { ...request, types: filters.flatMap((filter) => filter.extensions) }));
  },
  save: async ({ title, path }) => pathIn(await show(SAVE, { title, name: basename(path), folder: dirname(path) })),
  folder: async (request) => pathIn(await show(FOLDER, request)),
  // osascript ends its output with a line break, which would spoil the comparison with the
  // button's label.
  confirm: async (question) => (await show(CONFIRM, question)).trim() === question.accept,
};
