// Outlines are written as text: "x,y x,y …", rectangles as "l,t,r,b …".
#include "toolkit/store/LLEShape.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Writes the nodes in their stored order, so a comparison also fixes the starting node and the
// direction. An empty shape gives an empty text.
std::string outline(const LLEPolyShape& shape) {
    std::ostringstream text;
    for (int i = 0; i < shape.GetNodeCount(); ++i)
        text << (i ? " " : "") << shape.GetNodeArray()[i].x << ',' << shape.GetNodeArray()[i].y;
    return text.str();
}

std::string rectangles(const LLEShape& shape) {
    std::ostringstream text;
    for (int i = 0; i < shape.GetRectCount(); ++i) {
        const RECT& r = shape.GetRectArray()[i];
        text << (i ? " " : "") << r.left << ',' << r.top << ',' << r.right << ',' << r.bottom;
    }
    return text.str();
}

// Adds the parts one by one, so they may touch or overlap.
LLEPolyShape shapeOf(std::initializer_list<RECT> parts) {
    LLEPolyShape shape;
    for (const RECT& part : parts)
        shape.Union(part);
    return shape;
}

// Its nodes 0 to 3 are top left, top right, bottom right and bottom left, which is how the moves
// below number them.
const RECT square{100, 100, 200, 160};
// An L: a column with a foot to the right.
const std::initializer_list<RECT> letterL = {{0, 0, 20, 100}, {0, 80, 60, 100}};

TEST(Shape, RectangleHasFourNodesClockwiseFromTheTopLeft) {
    EXPECT_EQ(outline(square), "100,100 200,100 200,160 100,160");
}

TEST(Shape, OutlineFollowsTheUnionOfRectangles) {
    const struct {
        const char* name;
        std::initializer_list<RECT> parts;
        const char* outline;
        // True in the cases where each row is one unbroken stretch that meets the next along an
        // edge. The U has two arms in one row, and the squares that touch by a corner share no
        // edge.
        bool pizzaBox;
    } cases[] = {
        {"L", letterL, "0,0 20,0 20,80 60,80 60,100 0,100", true},
        {"two halves", {{0, 0, 10, 10}, {10, 0, 20, 10}}, "0,0 20,0 20,10 0,10", true},
        {"T", {{0, 0, 30, 10}, {10, 10, 20, 30}}, "0,0 30,0 30,10 20,10 20,30 10,30 10,10 0,10", true},
        {"C",
         {{0, 0, 30, 10}, {0, 10, 10, 20}, {0, 20, 30, 30}},
         "0,0 30,0 30,10 10,10 10,20 30,20 30,30 0,30",
         true},
        {"standing U",
         {{0, 0, 10, 30}, {20, 0, 30, 30}, {0, 20, 30, 30}},
         "0,0 10,0 10,20 20,20 20,0 30,0 30,30 0,30",
         false},
        {"islands", {{0, 0, 10, 10}, {50, 0, 60, 10}}, "0,0 60,0 60,10 0,10", false},
        {"touching by a corner", {{0, 0, 10, 10}, {10, 10, 20, 20}}, "0,0 20,0 20,20 0,20", false},
        {"hole",
         {{0, 0, 30, 10}, {0, 20, 30, 30}, {0, 0, 10, 30}, {20, 0, 30, 30}},
         "0,0 30,0 30,30 0,30",
         false},
    };
    for (const auto& c : cases) {
        const LLEPolyShape shape = shapeOf(c.parts);
        // Islands, squares touching by a corner and a shape with a hole are outlined by their
        // bounding rectangle, while the U still gets its exact outline.
        EXPECT_EQ(outline(shape), c.outline) << c.name;
        EXPECT_EQ(shape.IsPizzaBox(), BOOL(c.pizzaBox)) << c.name;
    }
}

TEST(Shape, SetOperationsSayWhetherAreaIsLeft) {
    LLEPolyShape shape = square;
    // The result says whether anything remains: here the strip from 100 to 150, after the next
    // call nothing, and then nodes and bound are cleared too.
    EXPECT_TRUE(shape.Subtract(RECT{150, 0, 300, 300}));
    EXPECT_EQ(rectangles(shape), "100,100,150,160");
    EXPECT_FALSE(shape.Subtract(RECT{0, 0, 300, 300}));
    EXPECT_TRUE(shape.IsShapeEmpty());
    EXPECT_EQ(shape.GetNodeCount(), 0);
    EXPECT_EQ(shape.bound.right, 0);
}

TEST(Shape, InvertedRectangleIsKeptUntilNormalized) {
    // Left 30 is greater than right 10, and top 40 greater than bottom 20; the shape keeps them so
    // until it is told to normalize.
    LLEPolyShape shape = RECT{30, 40, 10, 20};
    EXPECT_EQ(rectangles(shape), "30,40,10,20");
    shape.Normalize();
    shape.Update();
    EXPECT_EQ(rectangles(shape), "10,20,30,40");
}

// A moved node takes its two neighbours along, one in x and one in y. Node 2 of the rectangle goes
// from (200, 160) to (210, 180), so node 1 moves to x = 210 and node 3 to y = 180.
TEST(Shape, MovingANodeKeepsTheOutlineRectilinear) {
    const struct {
        const char* name;
        std::initializer_list<RECT> parts;
        // A step shorter than snap is flattened. Node 3 of the L moves up from 80 to 8, leaving a
        // step of 8: with snap 10 it disappears and a rectangle remains, with 0 it stays.
        int node, dx, dy, snap;
        const char* outline; // null: refused, nothing changes
    } cases[] = {
        {"corner of a rectangle", {square}, 2, 10, 20, 10, "100,100 210,100 210,180 100,180"},
        {"one edge", {square}, 0, 0, -5, 10, "100,95 200,95 200,160 100,160"},
        {"rectangle vanishes", {square}, 1, -100, 0, 10, nullptr},
        {"rectangle turns round", {square}, 1, -150, 0, 10, nullptr},
        {"inner corner of the L", letterL, 2, 5, -10, 0, "0,0 25,0 25,70 60,70 60,100 0,100"},
        {"short step is drawn flat", letterL, 3, 0, -72, 10, "0,0 60,0 60,100 0,100"},
        {"short step stays with keys", letterL, 3, 0, -72, 0, "0,0 20,0 20,8 60,8 60,100 0,100"},
        {"step turns round", letterL, 3, 0, -90, 0, nullptr},
        {"no such node", letterL, 6, 1, 1, 0, nullptr},
        {"outline would cross itself",
         {{0, 0, 10, 30}, {20, 0, 30, 30}, {0, 20, 30, 30}},
         1,
         15,
         0,
         0,
         nullptr},
    };
    for (const auto& c : cases) {
        LLEPolyShape shape = shapeOf(c.parts);
        const std::string before = outline(shape);
        RECT bounds{};
        EXPECT_EQ(shape.MoveNode(c.node, c.dx, c.dy, &bounds, c.snap), c.outline ? 1 : 0) << c.name;
        EXPECT_EQ(outline(shape), c.outline ? c.outline : before) << c.name;
        // A refused move leaves bounds at zero, which differs from the bound of these shapes; a
        // successful one has to report the new bound.
        EXPECT_EQ(EqualRect(&bounds, &shape.bound), BOOL(c.outline != nullptr)) << c.name;
    }
}

TEST(Shape, EdgesMoveOutwardsAndBack) {
    LLEPolyShape shape = shapeOf(letterL);
    // Every edge moves outwards, the inner ones too: the column's right side goes from 20 to 23
    // and the top of the foot from 80 to 78.
    shape.InflateShape(3, 2);
    EXPECT_EQ(outline(shape), "-3,-2 23,-2 23,78 63,78 63,102 -3,102");
    shape.DeflateShape(3, 2);
    EXPECT_EQ(outline(shape), outline(shapeOf(letterL)));
    // Taking 10 from both sides leaves no width to the column, while the foot shrinks from 0 to 60
    // to 10 to 50.
    shape.DeflateShape(10, 0);
    EXPECT_EQ(rectangles(shape), "10,80,50,100"); // the column is only 20 wide
    // The directions are independent: 5 wider on both sides, 5 lower at top and bottom.
    shape.InflateShape(5, -5);
    EXPECT_EQ(rectangles(shape), "5,85,55,95");
}

TEST(Shape, TwipsAndBack) {
    LLEPolyShape shape = RECT{1440, 720, 2880, 1440};
    // At 300 dots an inch and half size an inch of 1440 twips becomes 150 pixels; these numbers
    // divide evenly, so the way back is exact.
    LLEPolyShape pixels = LLEShape::ConvertFromTwips(shape, {300, 300}, 50);
    EXPECT_EQ(rectangles(pixels), "150,75,300,150");
    pixels.ConvertToTwips(300, 300, 50);
    EXPECT_EQ(rectangles(pixels), rectangles(shape));
    EXPECT_EQ(outline(pixels), outline(shape));
}

} // namespace
