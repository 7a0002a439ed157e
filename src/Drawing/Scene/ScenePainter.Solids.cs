using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>Draws solid objects, their outlines, and objects that are partly transparent.</summary>
internal sealed unsafe partial class ScenePainter
{
    /// <summary>The number of draw calls after which the driver is told to begin drawing. Only used without a graphics card.</summary>
    private const int CallsPerBatch = 35;

    private void DrawSolids(SceneView view, SolidPrograms.Kind kind)
    {
        var isDepth = (kind & SolidPrograms.Kind.Depth) != 0;
        foreach (var run in view.Ground) Draw(run, view, kind | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture));
        if (view.Ground.Count > 0) Fences.AddFence();
        var nextBatch = DrawCalls + CallsPerBatch;
        // Draw all objects without a texture first. Going through the lists twice is faster than changing the shader often.
        for (var pass = 0; pass < (isDepth ? 1 : 2); pass++)
        {
            var hasPicture = pass == 1;
            var pictureFlag = hasPicture ? SolidPrograms.Kind.Picture : 0;
            foreach (var (cell, detail, without, hasFaded, _) in view.Cells)
            {
                if (!isDepth && cell.Key.Picture is not null != hasPicture) continue;
                var program = programs.UseProgram(
                    kind | pictureFlag | without | GetSurfaceFlag(cell.HasSpecialMaterial), view, light, shadows);
                if (hasPicture) program.SetTexture("picture", 0, store.GetOrUpload(cell.Key.Picture));
                program.SetUniform("ownShadow", cell.Key.CastsShadow ? 1f : 0f);
                var shape = (CellMesh)(cell.Drawn ??= new CellMesh(cell, meshBuilder));
                if (hasFaded)
                {
                    DrawCalls += shape.DrawWithoutModels(view.Faded);
                    continue;
                }
                foreach (var mesh in shape.GetMeshes(detail, view.IsReduced))
                {
                    mesh.Draw();
                    DrawCalls++;
                }
                FinishBatch();
            }
            foreach (var run in view.Solids)
            {
                if (!isDepth && run.Picture is not null != hasPicture) continue;
                Draw(run, view, kind | pictureFlag);
                FinishBatch();
            }
        }

        void FinishBatch()
        {
            // Don't split shadow maps into batches, because the game waits for the complete map anyway.
            if (isDepth || DrawCalls < nextBatch) return;
            Fences.AddFence();
            nextBatch = DrawCalls + CallsPerBatch;
        }
    }

    private void Draw(in SolidRun run, SceneView view, SolidPrograms.Kind kind)
    {
        kind |= SolidPrograms.Kind.Instanced | run.UnneededEffects | GetSurfaceFlag(run.Mesh.HasSpecialMaterial);
        var program = programs.UseProgram(kind, view, light, shadows);
        if ((kind & SolidPrograms.Kind.Picture) != 0) program.SetTexture("picture", 0, store.GetOrUpload(run.Picture));
        program.SetUniform("ownShadow", run.CastsShadow ? 1f : 0f);
        if (run.IsMirrored) Gl.CullFace(Gl.Front);
        store.GetOrUpload(run.Mesh).Draw(instances, run.FirstInstance, run.Count, run.Part);
        if (run.IsMirrored) Gl.CullFace(Gl.Back);
        DrawCalls++;
    }

    private static SolidPrograms.Kind GetSurfaceFlag(bool hasSpecialMaterial) => hasSpecialMaterial ? SolidPrograms.Kind.Surface : 0;

    /// <summary>
    /// Draws outlines around objects. An outline is the back side of an enlarged copy, of which only the edge is visible.
    /// </summary>
    private void DrawOutlines(SceneView view)
    {
        if (view.Outlines.Count == 0) return;
        Gl.CullFace(Gl.Front);
        foreach (var run in view.Outlines)
        {
            programs.UseProgram(SolidPrograms.Kind.Instanced | SolidPrograms.Kind.Outline, view, light, shadows);
            store.GetOrUpload(run.Mesh).Draw(instances, run.FirstInstance, run.Count);
            DrawCalls++;
        }
        Gl.CullFace(Gl.Back);
    }

    /// <summary>Draws transparent objects from far to near. Their depth is drawn first, so that only their front is visible.</summary>
    private void DrawTransparent(SceneView view)
    {
        if (view.Transparent.Count == 0) return;
        programs.Begin();
        view.Transparent.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        var glass = CollectionsMarshal.AsSpan(view.Transparent);
        for (var count = 0; glass.Length > 0; glass = glass[count..])
        {
            for (count = 1; count < glass.Length && glass[count].Distance == glass[0].Distance;) count++;
            Gl.ColorMask(0, 0, 0, 0);
            foreach (var (_, run) in glass[..count]) Draw(run, view, SolidPrograms.Kind.Depth);
            Gl.ColorMask(1, 1, 1, 1);
            Gl.Enable(Gl.Blend);
            foreach (var (_, run) in glass[..count])
                Draw(run, view, quality.Light | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture));
            Gl.Disable(Gl.Blend);
        }
    }
}
