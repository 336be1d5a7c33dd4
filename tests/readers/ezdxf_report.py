"""Reads a DXF file from standard input with ezdxf and prints what ezdxf.ts expects, as JSON."""
import collections
import io
import json
import pathlib
import sys
import tempfile
import time

import ezdxf
from ezdxf import recover
from ezdxf.audit import AuditError
from ezdxf.lldxf.encoding import decode_dxf_unicode
from ezdxf.lldxf.validator import is_valid_layer_name
from ezdxf.path import from_hatch, make_path

from ezdxf_changes import changes

FLATNESS = 0.001


def plain(value):
    if isinstance(value, str):
        return decode_dxf_unicode(value)
    return value if isinstance(value, (int, float)) else list(value)


def describe(entity):
    facts = {name: plain(value) for name, value in entity.dxfattribs().items() if value is not None}
    if entity.dxftype() == "MTEXT":
        facts["text"] = plain(entity.text)
    return {**facts, "type": entity.dxftype()}


def is_false_alarm(finding):
    """The audit judges a layer name without decoding it, and so objects to the backslash of a Unicode escape."""
    return finding.code == AuditError.INVALID_LAYER_NAME and is_valid_layer_name(plain(finding.entity.dxf.layer))


def report(document):
    audit = document.audit()
    return {
        "version": document.dxfversion,
        "units": document.units,
        "problems": [finding.message for finding in audit.errors + audit.fixes if not is_false_alarm(finding)],
        "layers": [plain(layer.dxf.name) for layer in document.layers],
        "entities": [describe(entity) for entity in document.modelspace()],
    }


def runs_of(entity):
    """Runs of points. A text, a point and an arrow head, which the screen sizes in pixels, count by their anchors."""
    kind = entity.dxftype()
    if kind in ("INSERT", "DIMENSION"):
        for part in entity.virtual_entities():
            if kind == "DIMENSION" and part.dxftype() == "SOLID":
                yield [part.dxf.vtx0]
            else:
                yield from runs_of(part)
    elif kind == "TEXT":
        yield [entity.get_placement()[1]]
    elif kind == "MTEXT":
        yield [entity.dxf.insert]
    elif kind == "POINT":
        yield [entity.dxf.location]
    elif kind == "LEADER":
        yield entity.vertices
    elif kind == "SPLINE":
        yield entity.flattening(FLATNESS)
    else:
        for path in from_hatch(entity) if kind == "HATCH" else [make_path(entity)]:
            yield path.flattening(FLATNESS)


def shape(document):
    return [[{"x": at[0], "y": at[1]} for at in run] for entity in document.modelspace() for run in runs_of(entity)]


def main(mode, original_length=0, space=None):
    """To find changes, the input starts with the original, which may be as damaged as a file from outside is."""
    original = sys.stdin.buffer.read(int(original_length))
    with tempfile.TemporaryDirectory() as folder:
        path = pathlib.Path(folder, "drawing.dxf")
        path.write_bytes(sys.stdin.buffer.read())
        start = time.perf_counter()
        document = ezdxf.readfile(path)
        if mode == "time":
            return (time.perf_counter() - start) * 1000
    if mode == "changes":
        return collections.Counter(changes(recover.read(io.BytesIO(original))[0], document, space == "paper"))
    return {**report(document), "shape": shape(document)} if mode == "shape" else report(document)


json.dump(main(*sys.argv[1:]), sys.stdout)
