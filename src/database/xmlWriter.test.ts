/*
 * Pins down the exact text that `XMLWriter` produces: how elements nest and close, and how each
 * kind of value is written.
 */
import { describe, expect, it } from 'vitest'
import { XMLWriter, type XmlValue } from './xmlWriter'

/**
 * Closes whatever `build` has left open, so a test may end in the middle of an element.
 */
const write = (build: (writer: XMLWriter) => void) => {
  const writer = new XMLWriter()
  build(writer)
  writer.Close()
  return writer.ToString()
}

describe('an upload body', () => {
  it('nests its elements, closes what is open and leaves out nameless ones', () => {
    const body = write((writer) => {
      // With nothing open, this writes nothing.
      writer.EndNode()
      writer.BeginNode('DatasetOrder')
      writer.BeginNode('DatasetOrder')
      writer.BeginNode('')
      writer.Node('', 1)
      writer.Node('OrderReqId', 5)
      writer.BeginNode('Line')
      writer.EndNode()
    })
    expect(body).toBe('<DatasetOrder><DatasetOrder><OrderReqId>5</OrderReqId><Line/></DatasetOrder></DatasetOrder>')
  })
  it.each<[XmlValue, string]>([
    [0, '<a>0</a>'],
    ['0.00', '<a>0</a>'],
    [false, '<a>0</a>'],
    ['', '<a>0</a>'],
    ['  ', '<a>0</a>'],
    [null, '<a/>'],
    [undefined, '<a/>'],
    [NaN, '<a/>'],
    [true, '<a>true</a>'],
    ['false', '<a>false</a>'],
    [987.25, '<a>987.25</a>'],
    [0.1 + 0.2 - 0.3, '<a>0.00000000000000005551</a>'],
    ['a&b "c" <d> \'e\' &amp;', "<a>a&amp;b &quot;c&quot; &lt;d&gt; 'e' &amp;amp;</a>"],
    ['scan\u001d 4\u0000\ttab\r\nline 🧀', '<a>scan 4\ttab\r\nline 🧀</a>'],
    ['\u0001', '<a>0</a>'],
  ])('writes %j as %s', (value, element) => {
    expect(write((writer) => writer.Node('a', value))).toBe(element)
  })
})
