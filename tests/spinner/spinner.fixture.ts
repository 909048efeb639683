import type { Route } from 'playwright-core';
import { MicroAppPages, OpenMicroApp, withSettings } from '../micro-app.fixture.ts';

export interface StoredList {
  id: number;
  list_name: string;
  list_value: { title: string; color: string }[];
  last_modified_date?: number;
  is_deleted?: boolean;
  settings: Record<string, unknown>;
  style: { id: string };
}

/** Spinners in a real browser, each with a window and settings of its own. */
export class Spinners {
  readonly #pages: MicroAppPages;

  private constructor(pages: MicroAppPages) {
    this.#pages = pages;
  }

  static async start(): Promise<Spinners> {
    return new Spinners(await MicroAppPages.start('spinner'));
  }

  async open({
    lists = [list(1, ['Ada', 'Ben', 'Chloé'])],
    query = '',
    width = 1200,
    height = 800,
    cloud,
  }: Surroundings = {}): Promise<OpenSpinner> {
    const page = await this.#pages.open(
      `/demo/${query}`,
      { viewport: { width, height }, permissions: ['clipboard-read', 'clipboard-write'] },
      cloud ? (page) => page.route('**/profile/graphql', cloud) : withSettings('spinner', settingsOf(lists)),
    );
    return new OpenSpinner(page, 'Spinner').started();
  }

  stop(): Promise<void> {
    return this.#pages.stop();
  }
}

interface Surroundings {
  /** The lists that are stored on this computer. Without them the app asks the cloud. */
  lists?: StoredList[];
  query?: string;
  width?: number;
  height?: number;
  cloud?: (route: Route) => Promise<void>;
}

export class OpenSpinner extends OpenMicroApp {
  /** The lists that the host has stored. */
  async stored(): Promise<StoredList[]> {
    return ((await this.kept('spinner')) as { spinnerList: StoredList[] }).spinnerList;
  }
}

export function list(
  id: number,
  titles: readonly string[],
  settings: object = {},
): StoredList & { last_accessed_date: number } {
  const colors = ['#F0389F', '#F05E0C', '#E19100', '#66A500', '#00A49A', '#429BDF', '#6D61F0', '#9955C6'];
  const quiet = { celebration: { fileName: 'none' }, sound: { fileName: 'none' } };
  return {
    id,
    list_name: `List ${id}`,
    list_value: titles.map((title, at) => ({ title, color: colors[at % colors.length]! })),
    last_accessed_date: 100 - id,
    last_modified_date: id,
    settings: { ...quiet, spinDuration: 0, displaySelection: true, repeatSelection: true, ...settings },
    style: { id: '0' },
  };
}

function settingsOf(spinnerList: readonly StoredList[]): object {
  const addEditSpinner = { selectedSpinnerListId: spinnerList[0]!.id, isEdit: false, lastSelectedId: 0 };
  return { editWindow: 'Empty', addEditSpinner, spinnerList };
}
