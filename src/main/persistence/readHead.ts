import { open } from 'node:fs/promises'

const HEAD_BYTES = 16 * 1024
const END = '\n}'

/**
 * What a stored document says before one of its fields, such as a scene before its 17,000 values: a list needs no more.
 * Absent when the file is cut off, or isn't written as we write it. Then the whole document has to be read.
 */
export async function readHead(file: string, field: string): Promise<unknown> {
  const handle = await open(file).catch(() => undefined)
  if (!handle) return undefined
  try {
    const { size } = await handle.stat()
    const textAt = async (position: number, length: number) => {
      const { buffer, bytesRead } = await handle.read(Buffer.alloc(length), 0, length, position)
      return buffer.toString('utf8', 0, bytesRead)
    }
    const head = await textAt(0, Math.min(size, HEAD_BYTES))
    // Line breaks inside a text are written as \n, so that no name or note can look like this.
    const end = head.indexOf(`,\n  "${field}": `)
    if (end < 0 || (await textAt(size - END.length, END.length)) !== END) return undefined
    return JSON.parse(`${head.slice(0, end)}}`)
  } catch {
    return undefined
  } finally {
    await handle.close()
  }
}
