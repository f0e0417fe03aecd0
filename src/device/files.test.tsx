import { deleteUserFiles } from './files'

jest.mock('expo-file-system', () => {
  class File {
    name: string
    constructor(name: string) {
      this.name = name
    }
    delete() {
      mockDeleted.push(this.name)
    }
  }
  class Directory {
    uri = ''
    name: string
    entries: (File | Directory)[]
    constructor(entries: (File | Directory)[], name = '') {
      this.entries = entries
      this.name = name
    }
    list = () => this.entries
    delete() {
      mockDeleted.push(this.name)
    }
  }
  const folder = (...entries: (string | Directory)[]) =>
    new Directory(entries.map((entry) => (typeof entry === 'string' ? new File(entry) : entry)))
  return {
    File,
    Directory,
    Paths: {
      document: folder('local_1.jpg', 'update_2.1.apk', folder('part of the app.png'), folder('quimbo.db')),
      cache: folder(
        'clientes_quimbo.csv',
        'ExponentAsset-1.png',
        new Directory([], 'DocumentPicker'),
        folder('ticket Luz.png', 'orden.PDF'),
      ),
    },
  }
})
const mockDeleted: string[] = []

it("deletes the user's pictures and lists, and no part of the app", async () => {
  await deleteUserFiles()
  expect(mockDeleted).toEqual([
    'local_1.jpg',
    'clientes_quimbo.csv',
    'DocumentPicker',
    'ticket Luz.png',
    'orden.PDF',
  ])
})
