using System.Numerics;

namespace Engine.Tests;

public class ObjectTests
{
    [Fact]
    public void Hooks_come_in_order_and_end_with_the_frame()
    {
        using var test = new TestWorld();
        Recorder.Take();

        var recorder = new SceneObject("thing").Add<Recorder>();
        Assert.Equal(["create", "enable"], Recorder.Take());

        test.Run(seconds: 0.04);
        Assert.Equal(["start", "step", "step", "frame", "after"], Recorder.Take());

        recorder.Object.IsActive = false;
        test.Run();
        recorder.Object.IsActive = true;
        Assert.Equal(["disable", "enable"], Recorder.Take());

        recorder.Object.Destroy();
        Assert.True(recorder.IsAlive());
        Assert.Same(recorder, test.World.FindFirst<Recorder>());
        test.Run(seconds: 0.04);
        Assert.Equal(["disable", "destroy"], Recorder.Take());
        Assert.False(recorder.IsAlive());
        Assert.Empty(test.World.TopObjects);
    }

    [Fact]
    public void An_inactive_object_is_created_by_its_first_activation()
    {
        using var test = new TestWorld();
        Recorder.Take();
        var thing = new SceneObject("thing") { IsActive = false };
        thing.Add<Recorder>();
        test.Run();
        Assert.Empty(Recorder.Take());

        thing.IsActive = true;
        Assert.Equal(["create", "enable"], Recorder.Take());
    }

    [Fact]
    public void A_copy_points_into_itself_and_keeps_what_lies_outside()
    {
        using var test = new TestWorld();
        var template = test.Read("""
            <object name="window">
              <Recorder label="a" other="#inner" rows="#row1 #row2" pressed="Press(3)"/>
              <object name="inner"><Recorder label="b"/></object>
              <object name="row1" pos="1 2 3"/>
              <object name="row2" angles="0 90 0"/>
            </object>
            """);

        var window = template.Make();
        var recorder = window.Get<Recorder>()!;
        Assert.Same(window.Find("inner")!.Get<Recorder>(), recorder.Other);
        Assert.Equal([window.Find("row1")!, window.Find("row2")!], recorder.Rows);
        Assert.Equal(new Vector3(1, 2, 3), window.Find("row1")!.Transform.Position);
        Assert.True(Maths.Near(Vector3.UnitX, window.Find("row2")!.Transform.Forward));

        var inner = recorder.Other!.Object.CopyTo(null);
        recorder.Pressed.RemoveAll();
        Recorder.Take();
        window.CopyTo(null).Get<Recorder>()!.Pressed.Invoke();
        Assert.Equal(["acreate", "aenable", "bcreate", "benable", "apress 3"], Recorder.Take());
        Assert.Equal("b", inner.Get<Recorder>()!.Label);

        // An object can still be copied in the frame in which its window is destroyed, because lists may still add a row then.
        window.Destroy();
        Assert.Equal("b", recorder.Other.Object.CopyTo(null).Get<Recorder>()!.Label);
    }

    [Fact]
    public void A_full_world_takes_no_more_until_something_has_gone()
    {
        using var test = new TestWorld();
        var list = new SceneObject("list");
        for (var i = 0; i < 1000; i++) new SceneObject("row").SetParent(list);
        var copies = new List<SceneObject>();
        Assert.Throws<InvalidOperationException>(() =>
        {
            while (copies.Count < 1000) copies.Add(list.CopyTo(null));
        });
        copies[0].DestroyNow();
        list.CopyTo(null);
    }

    [Fact]
    public void A_template_that_builds_on_itself_is_told_and_none()
    {
        using var test = new TestWorld();
        test.World.Assets.Add(new TextSource("Assets/0", "<object><use template='Assets/0'/></object>"));
        Assert.Null(test.World.Assets.Find<Template>("Assets/0"));
        Assert.Contains("no end", Assert.Single(test.TakeErrors()));
    }

    [Fact]
    public void What_does_not_fit_in_a_template_is_named_with_its_place()
    {
        using var test = new TestWorld();
        test.Read("""
            <object name="window">
              <Recorder labl="a" other="#nobody"/>
              <Recorer/>
              <object pos="1 2" colour="red"/>
              <object><Recorder pressed="Prss(1)"/></object>
            </object>
            """);

        Assert.Equal(
            [
                "Assets/test.prefab:2: labl=\"a\": Recorder has no such setting.",
                "Assets/test.prefab:3: there is no component Recorer.",
                "Assets/test.prefab:4: pos=\"1 2\": expected 3 numbers with blanks between them.",
                "Assets/test.prefab:4: colour=\"red\": neither an object nor a component on \"object\" has such a setting.",
                "Assets/test.prefab:2: other=\"#nobody\": there is no object \"nobody\" in this file.",
                "Assets/test.prefab:5: pressed=\"Prss(1)\": no component there or above has a handler \"Prss\" "
                    + "without parameters or with one number.",
            ],
            test.TakeErrors());
    }

    [Fact]
    public void A_moved_parent_takes_its_children_along()
    {
        using var test = new TestWorld();
        var parent = new SceneObject("parent");
        var child = new SceneObject("child");
        child.Transform.Position = new Vector3(0, 0, 2);
        child.SetParent(parent, keepPlace: true);
        parent.Transform.LocalAngles = new Vector3(0, 90, 0);
        parent.Transform.Position = new Vector3(1, 0, 0);

        Assert.True(Maths.Near(new Vector3(3, 0, 0), child.Transform.Position));
        Assert.Equal(90, child.Transform.Angles.Y, 3);
        child.SetParent(null, keepPlace: true);
        parent.Transform.Position = default;
        Assert.True(Maths.Near(new Vector3(3, 0, 0), child.Transform.Position));
    }
}
