import { expect, test } from 'vitest';
import { ComputerStage, chooseInMenu, isDrawn, isInCloud, line, rename } from './boards.fixture.ts';
import { draw, toolbar } from './page.fixture.ts';

const stage = new ComputerStage();

test('a whiteboard that stays open at school shows what was prepared at home', async () => {
  const [home, school] = await Promise.all([stage.startComputer(), stage.startComputer()]);
  const atHome = await stage.openSignedIn(home);
  await atHome.getByRole('status').getByText('New board').waitFor();
  await atHome.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() - 3 * 86_400_000;
  });
  await draw(atHome, ...line(200));
  await rename(atHome, 'Fractions');
  await isInCloud(atHome);
  const atSchool = await stage.openSignedIn(school);
  await expect.poll(() => isDrawn(atSchool, 200)).toBe(true);

  await draw(atHome, ...line(300));
  await isInCloud(atHome);
  await chooseInMenu(atHome, 'New board');
  await draw(atHome, ...line(400));
  await rename(atHome, 'Seas');
  await isInCloud(atHome);
  expect(await isDrawn(atSchool, 300)).toBe(false);
  await atSchool.evaluate(() => dispatchEvent(new Event('focus')));
  await expect.poll(() => isDrawn(atSchool, 300)).toBe(true);
  expect(await atSchool.getByLabel('Name of the board').inputValue()).toBe('Fractions');

  // She goes back to the old state. It stays when the page looks at the cloud again.
  await atSchool.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => isDrawn(atSchool, 300)).toBe(false);
  await rename(atHome, 'Oceans');
  await isInCloud(atHome);
  await atSchool.evaluate(() => dispatchEvent(new Event('focus')));
  await chooseInMenu(atSchool, 'Open …');
  const boards = atSchool.getByRole('list', { name: 'Your boards' }).getByRole('listitem');
  await boards.filter({ hasText: 'Oceans' }).waitFor();
  expect(await boards.count()).toBe(2);
  await atSchool.keyboard.press('Escape');
  await boards.first().waitFor({ state: 'detached' });
  expect(await isDrawn(atSchool, 300)).toBe(false);
  await Promise.all([home.close(), school.close()]);
});

test('a colleague who signs in at the portal finds a whiteboard of her own', async () => {
  const school = await stage.startComputer();
  const left = await stage.openSignedIn(school);
  await draw(left, ...line(200));
  await isInCloud(left);
  await left.close();

  const portal = await school.newPage();
  await portal.goto(stage.cloud.settings.stages!.ohdev!.ONE_URL!);
  await portal.getByRole('button', { name: stage.cloud.users[1]!.displayName }).click();
  await portal.getByRole('heading', { name: 'Hello' }).waitFor();
  const asGuest = await stage.openBoard(school);
  await asGuest.getByRole('status').getByText('New board').waitFor();
  await portal.getByRole('link', { name: 'Dorideruzu' }).click();
  await toolbar(portal).waitFor();
  expect(await isDrawn(portal, 200)).toBe(false);
  await draw(portal, ...line(300));
  await isInCloud(portal);
  await school.close();
});
