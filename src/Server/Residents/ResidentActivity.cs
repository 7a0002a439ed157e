using DefProto;

namespace Server;

/// <summary>Something that one can do in the park alone.</summary>
/// <param name="Place">Where one goes for it.</param>
/// <param name="Yaw">Which way one looks there.</param>
/// <param name="Length">After how long one has had enough; none for what ends by itself.</param>
internal sealed record ResidentActivity(CSFacilityStart Request, Vector3 Place, float Yaw = 0, TimeSpan? Length = null);
