// @ts-check
import { offered, ShellEvent } from './offered.mjs'

/**
 * The menu bar is kept but not drawn: a browser window has none. Its entries run by `clickMenu`.
 * @typedef {import('electron').MenuItemConstructorOptions} Template
 */
export class Menu extends offered('Menu') {
  /** @type {Menu | null} */
  static #application = null
  /** @type {MenuItem[]} */
  items = []

  /** @param {Template[]} template */
  static buildFromTemplate(template) {
    const menu = new Menu()
    menu.items = template.map((entry) => new MenuItem(entry))
    return menu
  }

  /** @param {Menu | null} menu */
  static setApplicationMenu(menu) {
    Menu.#application = menu
  }

  static getApplicationMenu() {
    return Menu.#application
  }
}

class MenuItem {
  /** @param {Template} template */
  constructor({ submenu, ...rest }) {
    Object.assign(this, { label: '', type: submenu ? 'submenu' : 'normal', enabled: true, visible: true, ...rest })
    /** @type {Menu | undefined} */
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : /** @type {any} */ (submenu)
  }
}

/** Runs the entry with that label, as if the user chose it. @param {string} label @param {object | null} window */
export function clickMenu(label, window) {
  const entry = entriesOf(Menu.getApplicationMenu()).find((candidate) => candidate.label === label)
  if (!entry) throw new Error(`There is no menu entry "${label}".`)
  if (!entry.click) throw new Error(`The menu entry "${label}" does nothing of the application's own.`)
  entry.click(entry, window ?? undefined, new ShellEvent())
}

/** @param {Menu | null | undefined} menu @returns {any[]} */
function entriesOf(menu) {
  return (menu?.items ?? []).flatMap((item) => [item, ...entriesOf(item.submenu)])
}
