"""What differs between a drawing and its saved copy, attribute by attribute, as ezdxf reads them.

Every attribute that ezdxf knows is compared, but for those that are listed here as having no bearing on how the
drawing is drawn, plotted or cut. Two ways of stating the same thing are brought into one form first.
"""
import collections
import math
import re

from ezdxf.lldxf.encoding import decode_dxf_unicode
from ezdxf.math import Vec2, Vec3
from ezdxf.render.arrows import ARROWS
from ezdxf.upright import upright

HEADER = {"$LTSCALE": 1, "$PDMODE": 0, "$PDSIZE": 0, "$FILLMODE": 1, "$LWDISPLAY": 0}
BOOKKEEPING = re.compile(r".*handle|owner|paperspace|layout|color_name|shadow_mode|(n_|count).*")
NO_BEARING = {
    "BLOCK": "name2 description layer xref_path",
    "LAYER": "unknown1",
    "LTYPE": "flags description",
    "STYLE": "last_height",
    "POLYLINE": "smooth_type m_smooth_density",
    "INSERT": "attribs_follow",
    "HATCH": "associative pixel_size",
    "SPLINE": "knot_tolerance control_point_tolerance fit_tolerance extrusion",
    # The extents that the last program found.
    "MTEXT": "rect_width rect_height defined_height",
    "LEADER": "text_height text_width annotation_type block_color horizontal_direction hookline_direction",
    # The picture, which is compared in its place, holds the lettering.
    "DIMENSION": "version geometry insert actual_measurement flip_arrow_1 flip_arrow_2 unknown1 line_spacing_style "
    "line_spacing_factor attachment_point text_rotation",
}
ANGLES = {"start_angle", "end_angle", "rotation", "angle", "horizontal_direction"}
NAMES = {"layer", "linetype", "style", "dimstyle", "name"}
SAME_TYPES = {"TRACE": "SOLID", "LWPOLYLINE": "POLYLINE"}
FITTED, SPLINE_FRAME = 6, 16
DOWN = Vec3(0, 0, -1)
HEIGHT_OR_GROUP = re.compile(r"\\[\\{}]|[{}]|\\H(\d+(?:\.\d*)?|\.\d+)(x?);", re.IGNORECASE)


def plain(value):
    if isinstance(value, str):
        return decode_dxf_unicode(value).strip()
    if isinstance(value, (int, float)):
        return float(f"{round(value, 9):.10g}")
    if value is None:
        return 0.0
    if isinstance(value, (Vec2, Vec3)):
        return tuple(plain(part) for part in Vec3(value))
    if hasattr(value, "__iter__"):
        return tuple(plain(part) for part in value)
    # A path or an edge of a hatch, a line of its pattern, a gradient, the columns of a text.
    return plain([part for name, part in sorted(vars(value).items()) if name != "source_boundary_objects"])


def xdata(entity, application):
    return [tag.value for tag in entity.get_xdata(application)] if entity.has_xdata(application) else []


def polyline_facts(polyline, facts):
    if polyline.dxftype() == "LWPOLYLINE":
        width = facts.pop("const_width") or 0
        vertices = [(x, y, 0, start or width, end or width, bulge) for x, y, start, end, bulge in polyline]
    else:
        dxf = polyline.dxf
        widths = facts.pop("default_start_width"), facts.pop("default_end_width")
        facts["elevation"] = Vec3(dxf.elevation).z
        vertices = [
            (*v.dxf.location.vec2, 0 if polyline.is_2d_polyline else v.dxf.location.z)
            + (v.dxf.get("start_width", widths[0]), v.dxf.get("end_width", widths[1]), v.dxf.bulge)
            for v in polyline.vertices
            if not v.dxf.flags & SPLINE_FRAME
        ]
        # A fitted polyline holds the vertices that the fit gave.
        facts["flags"] &= ~FITTED
    if not polyline.is_closed and vertices:
        # The last vertex starts no edge.
        vertices[-1] = vertices[-1][:3]
    facts["vertices"] = vertices


def text_facts(text, facts):
    alignment, first, second = text.get_placement()
    points = [first] if second is None else [first, second]
    if text.dxf.extrusion.isclose(DOWN):
        # Seen from behind, it runs backwards.
        points = list(text.ocs().points_to_wcs(reversed(points)))
        facts.update(extrusion=-DOWN, rotation=-text.dxf.rotation, thickness=-text.dxf.thickness)
        facts["text_generation_flag"] ^= 2
    facts.update(insert=points, align_point=None, halign=alignment.name, valign=None)
    if second is not None:
        facts["rotation"] = None


def with_relative_heights(text, height):
    """States each height inside a text as a share of the one before, as a saved copy may do."""
    outer = []

    def relative(match):
        nonlocal height
        piece, digits, is_share = match[0], match[1], match[2]
        if piece == "{":
            outer.append(height)
        elif piece == "}" and outer:
            height = outer.pop()
        if not digits or not float(digits):
            return piece
        before = height
        height = before * float(digits) if is_share else float(digits)
        return f"\\H{height / before:.5g}x;"

    return HEIGHT_OR_GROUP.sub(relative, text)


def facts_of(entity):
    kind = entity.dxftype()
    if kind != "HATCH":
        upright(entity)
    ignored = NO_BEARING.get(kind, "").split()
    names = [name for name, _ in entity.DXFATTRIBS._attribs.items() if name not in ignored]
    facts = {name: entity.dxf.get_default(name) for name in names if not BOOKKEEPING.fullmatch(name)}
    if kind == "POLYLINE" and (entity.is_polygon_mesh or entity.is_poly_face_mesh):
        kind = "MESH POLYLINE"
    elif kind in ("POLYLINE", "LWPOLYLINE"):
        polyline_facts(entity, facts)
    elif kind == "TEXT":
        text_facts(entity, facts)
    elif kind == "MTEXT":
        text = with_relative_heights(entity.text, entity.dxf.char_height)
        facts.update(text=text, rotation=None, text_direction=entity.get_text_direction().normalize())
        facts["columns"] = entity.has_columns and entity.columns.count != 1
    elif kind == "SPLINE":
        weights = entity.weights if set(entity.weights) - {1} else []
        facts.update(flags=entity.closed, knots=entity.knots, weights=weights)
        facts.update(control_points=entity.control_points, fit_points=entity.fit_points)
        if len(entity.control_points):
            facts.update(start_tangent=None, end_tangent=None)
    elif kind == "HATCH":
        facts.update(paths=entity.paths, pattern=entity.pattern and entity.pattern.lines)
        facts["gradient"] = entity.gradient if entity.gradient and entity.gradient.kind else None
        facts["background"] = xdata(entity, "HATCHBACKGROUNDCOLOR")
    elif kind in ("DIMENSION", "LEADER"):
        facts["overrides"] = xdata(entity, "ACAD")
        facts["vertices"] = getattr(entity, "vertices", None)
        facts.update({name: Vec2(point) for name, point in facts.items() if name.startswith("defpoint") and point})
    elif kind == "ELLIPSE":
        facts.update({name: plain(facts[name] % math.tau) % plain(math.tau) for name in ("start_param", "end_param")})
    elif kind == "INSERT":
        facts["clipping"] = entity.has_extension_dict and "ACAD_FILTER" in entity.get_extension_dict()
    elif kind == "LAYER":
        facts.update(flags=entity.dxf.flags & 5, transparency=entity.transparency)
    elif kind == "STYLE":
        facts.update(flags=entity.dxf.flags & 5, family=entity.get_extended_font_data())
    elif kind == "LTYPE":
        tags = entity.pattern_tags.tags
        facts["dashes"] = [tag.value for tag in tags if tag.code == 49]
        facts["symbols"] = any(tag.value for tag in tags if tag.code == 74)
    elif kind == "BLOCK":
        facts["flags"] = entity.is_xref
    for name in ANGLES & facts.keys():
        if not isinstance(facts[name], Vec3):
            facts[name] = plain(facts[name]) % 360
    for name in NAMES & facts.keys():
        facts[name] = (facts[name] or "").upper()
    stated = ((name, plain(value)) for name, value in facts.items())
    return SAME_TYPES.get(kind, kind), frozenset(fact for fact in stated if fact[1] not in (0, "", (), (0, 0, 0)))


def is_same(a, b):
    if isinstance(a, tuple) and isinstance(b, tuple):
        return len(a) == len(b) and all(map(is_same, a, b))
    if isinstance(a, float) and isinstance(b, float):
        return math.isclose(a, b, rel_tol=1e-8, abs_tol=1e-8)
    return a == b


def differing(before, after):
    before, after = dict(before), dict(after)
    return [name for name in before.keys() | after.keys() if not is_same(before.get(name, 0.0), after.get(name, 0.0))]


def changes_among(originals, copies):
    """An entity without an equal is held against the nearest that is left of its type."""
    before, after = (collections.Counter(map(facts_of, entities)) for entities in (originals, copies))
    spare = list((after - before).elements())
    for kind, facts in (before - after).elements():
        nearest = min((copy for copy in spare if copy[0] == kind), key=lambda c: len(facts ^ c[1]), default=None)
        if nearest is None:
            yield kind
        else:
            spare.remove(nearest)
            yield from (f"{kind} {name}" for name in differing(facts, nearest[1]))


def is_drawn(entity):
    kind = entity.dxftype()
    if kind in ("TEXT", "ATTRIB", "MTEXT"):
        return entity.plain_text().strip() != ""
    if kind == "VIEWPORT":
        # The first stands for the sheet itself.
        return entity.dxf.id > 1
    return hasattr(entity, "DXFATTRIBS") and not (kind == "POINT" and entity.dxf.layer.upper() == "DEFPOINTS")


def drawn_in(space):
    for entity in filter(is_drawn, space):
        yield entity
        if entity.dxftype() == "INSERT":
            yield from filter(is_drawn, entity.attribs)
        if entity.dxftype() == "DIMENSION" and entity.get_geometry_block():
            yield from drawn_in(entity.virtual_entities())


def names_in(entities, attribute):
    return {plain(e.dxf.get_default(attribute)).upper() for e in entities if e.dxf.is_supported(attribute)}


def changes(original, copy, from_paper_space):
    for name, default in HEADER.items():
        if not is_same(plain(original.header.get(name, default)), plain(copy.header.get(name, default))):
            yield name
    # Reading the original has set texts of an undefined style back to the default, which is how they are lettered.
    for text in copy.query("TEXT MTEXT"):
        if plain(text.dxf.style) not in original.styles and text.dxf.style not in original.styles:
            text.dxf.discard("style")
    shown = original.active_layout() if from_paper_space else original.modelspace()
    drawn = list(drawn_in(shown))
    yield from changes_among(drawn, drawn_in(copy.modelspace()))
    if list(shown.get_redraw_order()):
        yield "draw order"
    for layout in original.layouts:
        if layout is not shown:
            yield from ("VIEWPORT" if e.dxftype() == "VIEWPORT" else "other layout" for e in drawn_in(layout))

    blocks = {plain(block.name).upper(): block for block in copy.blocks}
    for block in original.blocks:
        saved = blocks.get(plain(block.name).upper())
        # ezdxf adds the blocks of its own arrow heads to old files.
        is_added = saved is None and ARROWS.is_acad_arrow(ARROWS.arrow_name(block.name))
        if block.is_any_layout or block.name.upper().startswith("*D") or is_added:
            continue
        inside = list(drawn_in(block))
        drawn += inside
        yield from changes_among([block.block, *inside], [] if saved is None else [saved.block, *drawn_in(saved)])

    # ezdxf adds entries of its own to every file, so only those in use are held against each other.
    for table, attribute in (("layers", "layer"), ("linetypes", "linetype"), ("styles", "style"), ("dimstyles", "dimstyle")):
        used = names_in([*drawn, *original.layers], attribute)
        entries = ([e for e in getattr(doc, table) if plain(e.dxf.name).upper() in used] for doc in (original, copy))
        yield from changes_among(*entries)
