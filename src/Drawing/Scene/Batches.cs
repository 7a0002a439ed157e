/*
 * Collects instances per mesh between two draws, then packs them into one array and one vertex
 * buffer. Add registers a mesh's buffers on their first instance, and Draw uploads everything,
 * draws each mesh and empties the lists for the next pass.
 */
using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Gathers what one pass draws, mesh by mesh, and sends it over in one go.</summary>
internal sealed unsafe class Batches
{
    private readonly List<MeshBuffers> used = [];
    private Instance[] all = new Instance[1024];
    private uint buffer;
    private int capacity;

    public int Instances { get; private set; }

    public int Calls => used.Count;

    public void Add(Mesh mesh, in Instance instance)
    {
        // The buffers are created once and kept on the mesh, so later passes find them again.
        var buffers = (MeshBuffers)(mesh.Drawn ??= new MeshBuffers(mesh));
        // A count of 0 means not yet listed. This relies on Draw clearing the buffers.
        if (buffers.Count == 0) used.Add(buffers);
        buffers.Add(instance);
    }

    /// <summary>Draws everything with the shader that is enabled, and forgets it.</summary>
    public void Draw()
    {
        Upload();
        foreach (var buffers in used)
        {
            buffers.Draw(buffer);
            buffers.Clear();
        }
        Rlgl.DisableVertexArray();
        Rlgl.DisableVertexBuffer();
        used.Clear();
    }

    private void Upload()
    {
        Instances = 0;
        foreach (var buffers in used) Instances += buffers.Count;
        // Grows to a power of two: 1500 instances need 2048 places.
        if (Instances > all.Length) all = new Instance[(int)BitOperations.RoundUpToPowerOf2((uint)Instances)];
        var next = 0;
        foreach (var buffers in used) buffers.CopyTo(all, ref next);
        if (Instances == 0) return;
        fixed (Instance* first = all)
        {
            // The buffer is as large as the array, so it's replaced only after the array has
            // grown.
            if (capacity < all.Length)
            {
                if (buffer != 0) Rlgl.UnloadVertexBuffer(buffer);
                buffer = Rlgl.LoadVertexBuffer(first, all.Length * Instance.Size, true);
                capacity = all.Length;
            }
            else
            {
                Rlgl.UpdateVertexBuffer(buffer, first, Instances * Instance.Size, 0);
            }
        }
    }
}
