import { DURATION, kindOf, METHODS, OPERATORS, type RuleValue, toRuleMap } from './ruleValues'
import type { Fields } from './values'

export type Question = {
  method: string
  /** The parts of the address behind the service. In a list the last one is unknown. */
  path: (string | undefined)[]
  request: RuleValue
  resource: RuleValue
  /** A stored document, for `exists` and `get`. */
  find(path: string): Fields | undefined
}

type Scope = { question: Question; wildcards: Map<string, RuleValue>; parameters: RuleValue[] }
type Expression = (scope: Scope) => RuleValue
type Rule = { methods: string[]; pattern: string[]; condition: Expression }
/** The names that are known at one place of the file. */
type Block = { pattern: string[]; functions: Record<string, Expression>; parameters: string[] }

const MANY: Record<string, string[]> = { read: ['get', 'list'], write: ['create', 'update', 'delete'] }
const TOKENS = /\/\/.*|('[^'\\]*'|\w+|&&|\|\||[=!<>]=|\$\(|\S)/g

/**
 * Reads a file of access rules, and gives a function that tells whether they allow a request. Throws at any word of the
 * language that our files don't use yet.
 */
export function readRules(file: string): (question: Question) => boolean {
  const rules = new Reader(file).read()
  return (question) =>
    rules.some(({ methods, pattern, condition }) => {
      const wildcards = methods.includes(question.method) && matchPath(pattern, question.path)
      return wildcards && condition({ question, wildcards, parameters: [] }) === true
    })
}

function matchPath(pattern: string[], path: Question['path']) {
  const isMatch =
    pattern.length === path.length && pattern.every((part, i) => part.startsWith('{') || part === path[i])
  return isMatch && new Map(pattern.map((part, i) => [part, path[i]]))
}

/** Turns each condition into a function, so that the file is read only once. */
class Reader {
  private readonly tokens: string[]
  private readonly rules: Rule[] = []
  /** Run at the end of the file: functions may be declared after their use. */
  private readonly checks: (() => void)[] = []
  private next = 0

  constructor(file: string) {
    this.tokens = [...file.matchAll(TOKENS)].flatMap(([, token]) => token ?? [])
  }

  read(): Rule[] {
    this.expect('rules_version', '=', "'2'", ';', 'service')
    while (this.take() !== '{');
    while (!this.skip('}')) this.readMatch({ pattern: [], functions: Object.create(null), parameters: [] })
    for (const check of this.checks) check()
    return this.rules
  }

  private readMatch(outer: Block): void {
    this.expect('match')
    const pattern = [...outer.pattern]
    while (this.skip('/')) {
      const isWildcard = this.skip('{')
      pattern.push(isWildcard ? `{${this.take()}}` : this.take())
      if (isWildcard) this.expect('}')
    }
    const block: Block = { pattern, functions: Object.create(outer.functions), parameters: [] }
    this.expect('{')
    while (!this.skip('}')) {
      if (this.skip('function')) this.readFunction(block)
      else if (this.skip('allow')) this.readRule(block)
      else this.readMatch(block)
    }
  }

  private readRule(block: Block): void {
    const methods = this.readList(':', () => this.take()).flatMap((name) => MANY[name] ?? name)
    this.expect('if')
    this.rules.push({ methods, pattern: block.pattern, condition: this.readCondition(block) })
    this.expect(';')
  }

  private readFunction(block: Block): void {
    const name = this.take()
    this.expect('(')
    const parameters = this.readList(')', () => this.take())
    this.expect('{', 'return')
    block.functions[name] = this.readCondition({ ...block, parameters })
    this.expect(';', '}')
  }

  private readCondition(block: Block): Expression {
    const sides = [this.readAll(block)]
    while (this.skip('||')) sides.push(this.readAll(block))
    return sides.length > 1 ? decidedBy(true, sides) : sides[0]!
  }

  private readAll(block: Block): Expression {
    const sides = [this.readOperation(block)]
    while (this.skip('&&')) sides.push(this.readOperation(block))
    return sides.length > 1 ? decidedBy(false, sides) : sides[0]!
  }

  private readOperation(block: Block, strength = 0): Expression {
    const operators = OPERATORS[strength]
    if (!operators) return this.readValue(block)
    let result = this.readOperation(block, strength + 1)
    while (Object.hasOwn(operators, this.tokens[this.next]!)) {
      const operator = this.take()
      const other = operator === 'is' ? constant(this.take()) : this.readOperation(block, strength + 1)
      result = madeOf([result, other], operators[operator]!)
    }
    return result
  }

  private readValue(block: Block): Expression {
    if (this.skip('!')) {
      return madeOf([this.readValue(block)], (value) => (typeof value === 'boolean' ? !value : undefined))
    }
    let value = this.readStart(block)
    while (true) {
      if (this.skip('[')) {
        const parts = [value, this.readCondition(block)]
        this.expect(']')
        value = madeOf(parts, (list, i) => (Array.isArray(list) ? list[i as number] : undefined))
      } else if (this.skip('.')) {
        const name = this.take()
        if (this.skip('(')) {
          if (!Object.values(METHODS).some((methods) => Object.hasOwn(methods, name))) this.refuse(name)
          const parts = [value, ...this.readList(')', () => this.readCondition(block))]
          value = madeOf(parts, (...values) => METHODS[kindOf(values[0])]?.[name]?.(...(values as never[])))
        } else value = madeOf([value], (map) => (map instanceof Map ? map.get(name) : undefined))
      } else return value
    }
  }

  private readStart(block: Block): Expression {
    const token = this.take()
    if (token === '(') {
      const inner = this.readCondition(block)
      this.expect(')')
      return inner
    }
    if (token === '[')
      return madeOf(
        this.readList(']', () => this.readCondition(block)),
        (...list) => list,
      )
    if (token === '{') {
      this.expect('}')
      return constant(new Map())
    }
    if (token === '/') return this.readPath(block)
    if (token.startsWith("'")) return constant(token.slice(1, -1))
    if (/^(\d+|true|false|null)$/.test(token)) return constant(JSON.parse(token))
    return this.skip('(') ? this.readCall(block, token) : this.readName(block, token)
  }

  /** The address of a document: `/databases/$(database)/documents/things/$(id)`. */
  private readPath(block: Block): Expression {
    const parts: Expression[] = []
    do {
      if (this.skip('$(')) {
        parts.push(this.readCondition(block))
        this.expect(')')
      } else parts.push(constant(this.take()))
    } while (this.skip('/'))
    return madeOf(parts, (...names) => names.slice(3).join('/'))
  }

  private readName({ parameters, pattern }: Block, name: string): Expression {
    const index = parameters.indexOf(name)
    if (index >= 0) return (scope) => scope.parameters[index]
    if (pattern.includes(`{${name}}`)) return ({ wildcards }) => wildcards.get(`{${name}}`)
    if (name === 'duration') return constant(DURATION)
    if (name !== 'request' && name !== 'resource') this.refuse(name)
    return ({ question }) => question[name as 'request']
  }

  private readCall(block: Block, name: string): Expression {
    const values = this.readList(')', () => this.readCondition(block))
    const read = READERS[name]
    if (read) {
      return (scope) => {
        const path = values[0]!(scope)
        return typeof path === 'string' ? read(scope.question.find(path)) : undefined
      }
    }
    const { functions } = block
    this.checks.push(() => functions[name] ?? this.refuse(name))
    return (scope) => functions[name]!({ ...scope, parameters: values.map((value) => value(scope)) })
  }

  private readList<T>(end: string, readOne: () => T): T[] {
    const list: T[] = []
    while (!this.skip(end)) {
      if (list.length > 0) this.expect(',')
      list.push(readOne())
    }
    return list
  }

  private take(): string {
    return this.tokens[this.next++] ?? this.refuse('its end')
  }

  private skip(token: string): boolean {
    const isNext = this.tokens[this.next] === token
    if (isNext) this.next++
    return isNext
  }

  private expect(...tokens: string[]): void {
    for (const token of tokens) if (!this.skip(token)) this.refuse(this.take())
  }

  private refuse(token: string): never {
    const place = this.tokens.slice(Math.max(0, this.next - 8), this.next + 3).join(' ')
    throw new Error(`The local cloud can't read ${token} in the access rules, near: ${place}`)
  }
}

const READERS: Record<string, (fields?: Fields) => RuleValue> = {
  exists: (fields) => fields !== undefined,
  get: (fields) => fields && new Map([['data', toRuleMap(fields)]]),
}

const constants = new WeakSet<Expression>()

function constant(value: RuleValue): Expression {
  const expression = () => value
  constants.add(expression)
  return expression
}

/** Calculates with the results of other expressions. Fails if one of them does. With constants alone it is done once. */
function madeOf(parts: Expression[], make: (...values: RuleValue[]) => RuleValue): Expression {
  const expression: Expression = (scope) => {
    const values = parts.map((part) => part(scope))
    return values.includes(undefined) ? undefined : make(...values)
  }
  return parts.every((part) => constants.has(part)) ? constant(expression({} as Scope)) : expression
}

/** `||` for `true`, and `&&` for `false`: one side with this value decides, even if another one fails. */
const decidedBy =
  (decisive: boolean, sides: Expression[]): Expression =>
  (scope) => {
    let result: RuleValue = !decisive
    for (const side of sides) {
      const value = side(scope)
      if (value === decisive) return decisive
      if (value !== !decisive) result = undefined
    }
    return result
  }
