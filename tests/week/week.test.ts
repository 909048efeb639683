import { expect, test } from 'vitest';
import type { User } from '#platform/cloud';
import { CloudStage } from '../cloud.fixture.ts';
import { launchSpinner, listNames, rename as renameList } from '../spinner/lists.fixture.ts';
import { frameAt } from '../suite.fixture.ts';
import { comeBack } from '../web/web-apps.fixture.ts';
import { openBoard as openInSuite } from '../web-apps/whiteboard.fixture.ts';
import { bringToCloud, chooseInMenu, rename } from '../whiteboard/boards.fixture.ts';
import {
  Computer,
  checkBoards,
  drawRows,
  hasLists,
  listBoards,
  namesOf,
  openBoard,
  setSeconds,
  shows,
  signOut,
  slowly,
} from './computer.fixture.ts';

const stage = new CloudStage();

test('after a week on shared computers with bad networks and wrong clocks, no work is lost or duplicated', async () => {
  const { browser, cloud } = stage;
  const [maya, elias] = cloud.users as [User, User];
  const computers = [-3, 0, 1].map((daysOff) => Computer.start(browser, cloud, { daysOff }));
  const [laptop, school, phone] = (await Promise.all(computers)) as [Computer, Computer, Computer];
  const sleep = () => Promise.all([laptop, school, phone].map((computer) => computer.passDays(1)));

  // Monday: she prepares her lessons, and closes the lid.
  const atHome = await laptop.open('Dorideruzu', maya);
  await drawRows(atHome, 1, 2);
  await atHome.getByRole('button', { name: 'New slide' }).click();
  await drawRows(atHome, 3);
  await rename(atHome, 'Fractions');
  await chooseInMenu(atHome, 'New board');
  await drawRows(atHome, 4);
  await rename(atHome, 'Seas');
  await bringToCloud(atHome);
  await renameList(await laptop.open('Spinner', maya), 'Continents', 'World');
  await setSeconds(await laptop.open('Timer', maya), 42);
  const onPhone = await phone.open('Spinner', maya);
  await laptop.context.setOffline(true);
  await sleep();

  // Tuesday: the network fails while she draws at school. She signs out, but leaves a tab open. A colleague comes.
  const { board: left, spinner: hers } = await school.check(maya, {
    boards: ['Fractions: 1 2 | 3', 'Seas: 4'],
    lists: ['Numbers', 'Shapes', 'World'],
    timer: '42 Seconds',
  });
  await comeBack(left);
  await openBoard(left, 'Fractions');
  await drawRows(left, 5);
  await school.context.setOffline(true);
  await drawRows(left, 6);
  await school.context.setOffline(false);
  await bringToCloud(left);
  await comeBack(hers);
  await signOut(hers);
  await shows(left, ': ');
  const his = await school.check(elias, {
    boards: [],
    lists: ['Continents', 'Numbers', 'Shapes'],
    timer: '5 Minutes',
  });
  await comeBack(left);
  await left.getByText(elias.displayName).waitFor();
  await drawRows(left, 7);
  await rename(left, 'Fractions');
  await bringToCloud(left);
  await comeBack(his.spinner);
  await renameList(his.spinner, 'Continents', 'World');
  await renameList(his.spinner, 'Shapes', 'Class 4b');
  await comeBack(his.clock);
  await setSeconds(his.clock, 15);
  for (const page of school.context.pages()) await page.close();
  await sleep();

  // Wednesday: the colleague is still signed in. She has the same board open on two computers.
  await laptop.context.setOffline(false);
  await comeBack(atHome);
  await openBoard(atHome, 'Fractions');
  await shows(atHome, 'Fractions: 1 2 | 3 5 6');
  await phone.context.setOffline(true);
  await renameList(onPhone, 'Numbers', 'Class 7');
  await signOut(await school.open('Spinner', elias));
  const atSchool = await school.open('Dorideruzu', maya);
  await openBoard(atSchool, 'Fractions');
  await drawRows(atHome, 8);
  await bringToCloud(atHome);
  await shows(atSchool, 'Fractions: 1 2 | 3 5 6 8');
  await drawRows(atSchool, 9);
  await bringToCloud(atSchool);
  await shows(atHome, 'Fractions: 1 2 | 3 5 6 8 9');
  const spinner = await school.open('Spinner', maya);
  await renameList(spinner, 'Shapes', 'Forms');
  await phone.context.setOffline(false);
  await hasLists(spinner, ['Class 7', 'Forms', 'World']);
  await hasLists(onPhone, ['Class 7', 'Forms', 'World']);
  await sleep();

  // Thursday: she changes a board on the laptop without a network, and renames it at school, where she deletes another.
  await laptop.context.setOffline(true);
  await drawRows(atHome, 10);
  await comeBack(atSchool);
  await rename(atSchool, 'Halves');
  const listed = await listBoards(atSchool);
  await listed.getByRole('button', { name: 'Delete Seas' }).click();
  await listed.getByRole('button', { name: 'Delete', exact: true }).click();
  await listed.filter({ hasText: 'Seas' }).waitFor({ state: 'detached' });
  await atSchool.keyboard.press('Escape');
  await bringToCloud(atSchool);
  await school.context.setOffline(true);
  await comeBack(spinner);
  await signOut(spinner, { isOffline: true });
  await shows(atSchool, ': ');
  await school.context.setOffline(false);
  await school.check(elias, {
    boards: ['Fractions: 7'],
    lists: ['Class 4b', 'Numbers', 'World'],
    timer: '15 Seconds',
  });
  await sleep();

  // Friday: the laptop has a network again, and at school she uses the suite.
  await laptop.context.setOffline(false);
  await bringToCloud(atHome);
  const boards = ['Fractions: 1 2 | 3 5 6 8 9 10', 'Halves: 1 2 | 3 5 6 8 9'];
  await checkBoards(atHome, boards);
  const { screen, end } = await stage.start();
  const launcher = await stage.signIn(screen, maya);
  const entries = await listBoards(await openInSuite(screen, launcher));
  await expect.poll(async () => (await entries.locator('b').allTextContents()).sort(), slowly).toEqual(namesOf(boards));
  expect(await listNames(await launchSpinner(screen, launcher))).toEqual(['Class 7', 'Forms', 'World']);
  await launcher.locator('#AppTimer').evaluate((button: HTMLElement) => button.click());
  const timer = await frameAt(screen, '/timer.html');
  await timer.getByRole('button', { name: 'Digital Timer 42 Seconds Play' }).waitFor();
  await end();
}, 600_000);
