/*
 * Builds a window template from generated markup and measures one full cycle of creating it,
 * laying it out and destroying it. SetUp prepares the world, the template and the canvas, which
 * all runs share, and each run leaves the canvas without the window.
 */
using System.Text;
using BenchmarkDotNet.Attributes;
using Engine;
using Engine.Tests;

namespace Benchmarks;

/// <summary>Measures how long it takes to open and close a window with 300 elements.</summary>
[MemoryDiagnoser]
public class WindowBenchmarks
{
    private readonly World world = new(seed: 1);
    private SceneObject canvas = null!;
    private Template template = null!;

    [GlobalSetup]
    public void SetUp()
    {
        using var entry = world.Enter();
        var text = new StringBuilder(
            "<object><UIRect size=\"1600 1000\"/><Image/>"
                + "<object name=\"list\"><UIRect at=\"fill\"/><Grid columns=\"10\" cell=\"150 90\" spacing=\"8 8\"/>");
        // Each cell consists of three objects: the cell, its picture and its text. That makes 297,
        // plus the window and the list.
        for (var i = 0; i < 99; i++)
            text.Append(
                $"<object><UIRect size=\"150 90\"/><Image/><object><UIRect at=\"left\" size=\"80 80\"/><Image/></object>"
                    + $"<object><UIRect at=\"fill\" size=\"-90 0\" offset=\"45 0\"/><Text value=\"{i}\"/></object></object>");
        world.Assets.Add(new TextSource("Assets/window.prefab", text.Append("</object></object>").ToString()));
        template = world.Assets.Find<Template>("Assets/window.prefab")!;
        canvas = new SceneObject("canvas");
        canvas.Add<UIRect>();
        canvas.Add<UICanvas>();
        // One cycle in advance keeps the work of the first opening out of the measurement.
        OpenAndCloseWindow();
    }

    [GlobalCleanup]
    public void CleanUp() => world.Dispose();

    [Benchmark]
    public void OpenAndCloseWindow()
    {
        using var entry = world.Enter();
        var window = template.CreateObject(canvas);
        // The window is destroyed before the next frame, so its layout has to be forced here to be
        // measured.
        window.Get<UIRect>()!.UpdateLayoutNow();
        window.DestroyNow();
        // Run a frame each time. Otherwise, the list of new objects would grow with each run.
        world.RunFrame();
    }
}
