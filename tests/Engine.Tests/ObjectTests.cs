/*
 * Checks the life of scene objects and their components, how templates are read and copied, and
 * how a child follows its parent. Objects are created without naming a world and still turn up in
 * the open TestWorld, so each test opens one first. The Recorder component writes its hook calls
 * to a log that belongs to the class, not to an instance, so tests that compare the log empty it
 * with TakeLog beforehand.
 */
using System.Numerics;

namespace Engine.Tests;

public class ObjectTests
{
    [Fact]
    public void Component_hooks_are_called_in_the_right_order()
    {
        using var test = new TestWorld();
        Recorder.TakeLog();

        var recorder = new SceneObject("thing").Add<Recorder>();
        Assert.Equal(["create", "enable"], Recorder.TakeLog());

        test.RunFrames(secondsPerFrame: 0.04);
        // A frame of 0.04 seconds holds two steps. The start hook waits for the first frame and
        // comes before both of them.
        Assert.Equal(["start", "step", "step", "frame", "after"], Recorder.TakeLog());

        recorder.Object.IsActive = false;
        test.RunFrames();
        recorder.Object.IsActive = true;
        // The frame that ran while the object was inactive left no entry, and start isn't called a
        // second time.
        Assert.Equal(["disable", "enable"], Recorder.TakeLog());

        recorder.Object.Destroy();
        // Destroy takes effect only in the next frame. Until then the component counts as alive
        // and can be found, and in that frame it gets no further step before it is disabled and
        // destroyed.
        Assert.True(recorder.IsAlive());
        Assert.Same(recorder, test.World.FindFirst<Recorder>());
        test.RunFrames(secondsPerFrame: 0.04);
        Assert.Equal(["disable", "destroy"], Recorder.TakeLog());
        Assert.False(recorder.IsAlive());
        Assert.Empty(test.World.TopObjects);
    }

    [Fact]
    public void Component_is_created_only_when_its_object_is_first_activated()
    {
        using var test = new TestWorld();
        Recorder.TakeLog();
        var thing = new SceneObject("thing") { IsActive = false };
        // Adding a component to an inactive object calls no hook, not even create, so its settings
        // can be filled in before it first runs.
        thing.Add<Recorder>();
        test.RunFrames();
        Assert.Empty(Recorder.TakeLog());

        thing.IsActive = true;
        Assert.Equal(["create", "enable"], Recorder.TakeLog());
    }

    [Fact]
    public void Copied_object_refers_to_its_own_children()
    {
        using var test = new TestWorld();
        var template = test.ReadTemplate("""
            <object name="window">
              <Recorder label="a" other="#inner" rows="#row1 #row2" pressed="Press(3)"/>
              <object name="inner"><Recorder label="b"/></object>
              <object name="row1" pos="1 2 3"/>
              <object name="row2" angles="0 90 0"/>
            </object>
            """);

        var window = template.CreateObject();
        var recorder = window.Get<Recorder>()!;
        // The reference "#inner" has to lead to the component on the child in this copy, not to
        // anything in the template.
        Assert.Same(window.Find("inner")!.Get<Recorder>(), recorder.Other);
        Assert.Equal([window.Find("row1")!, window.Find("row2")!], recorder.Rows);
        Assert.Equal(new Vector3(1, 2, 3), window.Find("row1")!.Transform.Position);
        Assert.True(Maths.AreClose(Vector3.UnitX, window.Find("row2")!.Transform.Forward));

        var inner = recorder.Other!.Object.CopyTo(null);
        // The handlers are removed from the original before it is copied. The copy must still
        // answer with "press 3", so it can't have taken its handlers from the original's current
        // list.
        recorder.Pressed.RemoveAll();
        Recorder.TakeLog();
        window.CopyTo(null).Get<Recorder>()!.Pressed.Invoke();
        // Each entry begins with the label of its recorder. The parent is created and enabled
        // before its child, and the labels are already set when create is called.
        Assert.Equal(["acreate", "aenable", "bcreate", "benable", "apress 3"], Recorder.TakeLog());
        Assert.Equal("b", inner.Get<Recorder>()!.Label);

        // A list may still copy its rows in the frame in which its window is destroyed.
        window.Destroy();
        Assert.Equal("b", recorder.Other.Object.CopyTo(null).Get<Recorder>()!.Label);
    }

    [Fact]
    public void World_accepts_new_objects_only_when_it_is_not_full()
    {
        using var test = new TestWorld();
        var list = new SceneObject("list");
        // The list and its rows make 1001 objects, so 1000 copies would need about a million. The
        // world has to refuse before that.
        for (var i = 0; i < 1000; i++) new SceneObject("row").SetParent(list);
        var copies = new List<SceneObject>();
        Assert.Throws<InvalidOperationException>(() =>
        {
            while (copies.Count < 1000) copies.Add(list.CopyTo(null));
        });
        // DestroyNow frees the places at once, without a frame in between, so another copy of the
        // same size must fit.
        copies[0].DestroyNow();
        list.CopyTo(null);
    }

    [Fact]
    public void Template_that_contains_itself_is_reported_as_an_error()
    {
        using var test = new TestWorld();
        test.World.Assets.Add(new TextSource("Assets/0", "<object><use template='Assets/0'/></object>"));
        Assert.Null(test.World.Assets.Find<Template>("Assets/0"));
        Assert.Contains("no end", Assert.Single(test.TakeErrors()));
    }

    [Fact]
    public void Errors_in_a_template_are_reported_with_their_line()
    {
        using var test = new TestWorld();
        test.ReadTemplate("""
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
    public void Children_move_along_with_their_parent()
    {
        using var test = new TestWorld();
        var parent = new SceneObject("parent");
        var child = new SceneObject("child");
        child.Transform.Position = new Vector3(0, 0, 2);
        child.SetParent(parent, keepPlace: true);
        parent.Transform.LocalAngles = new Vector3(0, 90, 0);
        parent.Transform.Position = new Vector3(1, 0, 0);

        // The quarter turn carries the child from (0, 0, 2) to (2, 0, 0), and the parent's own
        // move adds 1 to x.
        Assert.True(Maths.AreClose(new Vector3(3, 0, 0), child.Transform.Position));
        Assert.Equal(90, child.Transform.Angles.Y, 3);
        child.SetParent(null, keepPlace: true);
        // Once detached with its place kept, the child must ignore where its former parent goes.
        parent.Transform.Position = default;
        Assert.True(Maths.AreClose(new Vector3(3, 0, 0), child.Transform.Position));
    }
}
