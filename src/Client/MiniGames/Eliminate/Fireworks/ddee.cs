/*
 * Starts a show with five random targets whenever the component is enabled.
 */
using System.Numerics;

namespace Client;

/// <summary>Lets developers test the fireworks with random targets.</summary>
public sealed class @ddee : Component
{
    protected override void OnEnable()
    {
        var random = new Random((int)(World.Time.RealNow * 1000));
        // The upper bounds are exclusive, so X runs from -2.7 to 2.6.
        var targets = Enumerable.Range(0, 5).Select(_ => new Vector3(random.Next(-27, 27) / 10f, random.Next(-19, 36) / 10f, 0)).ToList();
        Fireworks.Show(random, targets, -10, null, null);
    }
}
