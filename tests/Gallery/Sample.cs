namespace Gallery;

/// <summary>
/// The base class for samples, which show one window as players may see it. Each public method without parameters opens the window in a
/// different state.
/// </summary>
public abstract class Sample
{
    /// <summary>Seconds to wait before the picture is taken.</summary>
    public virtual double SecondsUntilPicture => 0.5;

    /// <summary>All samples in the project, with the names of their states.</summary>
    public static IEnumerable<(Type Type, string State)> All =>
        from type in typeof(Sample).Assembly.GetTypes()
        where type.IsSubclassOf(typeof(Sample)) && !type.IsAbstract
        orderby type.Name
        from method in type.GetMethods()
        where method.DeclaringType == type && method.ReturnType == typeof(void) && method.GetParameters().Length == 0
        select (type, method.Name);

    /// <summary>Opens a window in one of its states, and lets the game run until the picture can be taken.</summary>
    public static void OpenSampleWindow(Stage stage, Type sampleType, string stateName)
    {
        var sample = (Sample)Activator.CreateInstance(sampleType)!;
        sampleType.GetMethod(stateName)!.Invoke(sample, null);
        stage.Run(sample.SecondsUntilPicture);
    }
}
