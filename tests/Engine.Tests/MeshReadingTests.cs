/*
 * Checks that a mesh written as XML gets the expected shape, colours and simplified versions, and
 * that packing preserves them. ReadMesh registers the text as an asset and looks it up, so reading
 * errors land in the world's list that TakeErrors returns. Packed bytes go straight to Mesh.Read
 * instead, with a callback that fails the test on any error.
 */
using System.Numerics;

namespace Engine.Tests;

public class MeshReadingTests
{
    [Fact]
    public void Mesh_and_its_coarse_version_stay_the_same_when_packed()
    {
        using var test = new TestWorld();
        var written = ReadMesh(test, """
            <mesh>
              <group at="0 1 0" color="#FF0000">
                <ball size="2" color="#808080"/>
                <box at="3 0 0" round="0.1" count="3" step="0 2 0" mirror="yes"/>
              </group>
              <box at="0 1 0" count="2"/>
            </mesh>
            """);
        // The mirrored boxes reach x = 3 + 0.5 on both sides. The topmost of the three has its
        // centre at 1 + 2 * 2 = 5 and ends at 5.5, while the ball of radius 1 around y = 1 sets
        // the lower edge at 0 and the depth of 1.
        Assert.Equal((new Vector3(-3.5f, 0, -1), new Vector3(3.5f, 5.5f, 1)), (Round(written.Min), Round(written.Max)));
        // Red is in the lowest byte. The group's colour multiplies the ball's, so FF0000 and
        // 808080 give red 80 and no green or blue.
        Assert.Contains(written.Vertices, static vertex => vertex.Rgba == 0xff000080);
        Assert.Equal(3, written.Parts.Length);
        Assert.InRange(written.Coarse!.Vertices.Length, 50, written.Vertices.Length * 2 / 3);

        var packed = Mesh.Read(
            new AssetFile("Assets/test.mesh", written.Pack(), test.World.Assets, error => Assert.Fail(error.ToString())))!;
        Assert.Equal(written.Vertices, packed.Vertices);
        Assert.Equal(written.Coarse.Vertices, packed.Coarse!.Vertices);
        Assert.Equal(written.Coarse.Indices, packed.Coarse.Indices);
        Assert.Equal(written.Parts, packed.Parts);
    }

    [Fact]
    public void Simplified_mesh_keeps_long_thin_parts_but_loses_tiny_ones()
    {
        using var test = new TestWorld();
        var written = ReadMesh(test, """
            <mesh><ball size="2"/><ball at="3 0 0" size="0.05"/><cylinder at="0 0 3" size="0.1 4 0.1"/></mesh>
            """);
        var packed = Mesh.Read(
            new AssetFile("Assets/test.mesh", written.Pack(), test.World.Assets, error => Assert.Fail(error.ToString())))!;
        for (var level = 0; level < Mesh.DetailSizes.Length; level++)
            Assert.Equal(written.GetSimplified(level).Vertices, packed.GetSimplified(level).Vertices);
        var last = packed.GetSimplified(Mesh.DetailSizes.Length - 1);
        Assert.InRange(last.Indices.Length, 1, written.Coarse!.Indices.Length / 3);
        // The tiny ball lies around x = 3 and the big one ends at 1, so this holds only if the
        // tiny one is gone. The height of 4 checked next can only come from the thin cylinder.
        Assert.True(last.Max.X < 2);
        Assert.Equal(4, last.Max.Y, 0.001);
        // A simplified mesh must not be larger than the original. Otherwise, it would cast shadows on the original.
        Assert.True(last.Min.X >= written.Min.X && last.Max.Z <= written.Max.Z);
    }

    /// <summary>Boxes and long solids aren't darkened, because a whole side would turn dark.</summary>
    [Theory]
    [InlineData("<ball size='2' color='#80C060' around='24'/>", true)]
    [InlineData("<ball size='2' color='#80C060' around='24'/>", false, "creases='0'")]
    [InlineData("<box size='2' color='#80C060' round='0.5'/>", false)]
    [InlineData("<capsule size='2' length='12' turn='0 0 90' color='#80C060'/>", false)]
    public void Round_solid_is_darker_where_another_solid_is_near(string solid, bool darkens, string setting = "")
    {
        using var test = new TestWorld();
        var mesh = ReadMesh(test, $"<mesh {setting}>{solid}<ball at='0 1.3 0' size='1' color='#FFFFFF'/></mesh>");
        foreach (var shape in new[] { mesh, mesh.Coarse! })
        {
            // The white ball reaches down to y = 0.8, below the top of the solid under test, so
            // height alone can't separate the two. Its vertices drop out because their red stays
            // above 0x80, the most that the solid's own colour has.
            var own = shape.Vertices.Where(static vertex => vertex.Position.Y < 1.01f && (vertex.Rgba & 255) <= 0x80).ToArray();
            Assert.Equal(0xff60c080, own.MinBy(static vertex => vertex.Position.Y).Rgba);
            // Red starts at 0x80 = 128 and must fall below 0x68 = 104 at the top, a loss of about
            // a fifth. The lowest vertex, checked before, must keep the full colour.
            Assert.Equal(darkens, (own.MaxBy(static vertex => vertex.Position.Y).Rgba & 255) < 0x68);
        }
    }

    [Fact]
    public void Error_in_a_mesh_file_is_reported_once()
    {
        using var test = new TestWorld();
        ReadMesh(test, "<mesh>\n<bal/>\n</mesh>");
        // The expected list has a single entry, so a second report of the same error would fail
        // here too.
        Assert.Equal(["Assets/test.mesh:2: there is no solid \"bal\"."], test.TakeErrors());
    }

    private static Mesh ReadMesh(TestWorld test, string xml)
    {
        test.World.Assets.Add(new TextSource("Assets/test.mesh", xml));
        return test.World.Assets.Find<Mesh>("Assets/test.mesh")!;
    }

    private static Vector3 Round(Vector3 value) => new(MathF.Round(value.X, 3), MathF.Round(value.Y, 3), MathF.Round(value.Z, 3));
}
